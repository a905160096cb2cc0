/** A checked login: whose it is, and which of his logins. */
export interface Login {
  uid: number
  id: string
}
