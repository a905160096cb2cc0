/** What the code of a text message is: the form and the service count alike. */
export const mobileCode = {
  digits: 4,
  /** So many wrong ones, and it is worth nothing any more. */
  tries: 5,
  /** Seconds until a number gets another one, unless this one is used up. */
  rest: 60,
}
