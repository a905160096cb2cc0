export interface MobileForm {
  mobile: string
  code: string
}

/** What the host says to a form that was sent. */
export interface FormAnswer {
  ok: boolean
  message: string
}
