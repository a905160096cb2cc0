/** What every server call answers; errno 0 is success. */
export interface ResultRecord<T = unknown> {
  errno: number
  message: string
  data: T
}

export function succeeded(result: { errno: unknown }): boolean {
  return Number(result.errno) === 0
}
