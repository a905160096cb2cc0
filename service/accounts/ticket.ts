/** A proof that lives for minutes. */
export interface Ticket {
  id: string
  /** "sms": a code was sent to the number `key`. "mobile": somebody has shown that the number `key` is his. */
  kind: 'sms' | 'mobile'
  key: string
  /** Unix seconds. */
  expires_at: number
  tries: number
}
