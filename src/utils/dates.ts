/**
 * Turns times into the texts shown to users. `formatDateTime` and `formatRelativeTime` first pass
 * their value through `toTimestampMs`: a string from it is handed back as it is, so a ready-made
 * label such as "昨天" survives, while a number goes on to be formatted. Patterns and day names
 * follow the time zone of the device.
 */
const day = 86_400_000

/** Milliseconds of a time given in seconds or milliseconds; a text that is no number comes back as text. */
function toTimestampMs(value: unknown): number | string {
  const text = String(value ?? '').trim()
  if (text === '') return ''
  if (typeof value !== 'number' && !/^\d+$/.test(text)) return text
  const time = Number(text)
  // Below 10^12 a number counts as seconds: 1,700,000,000 becomes 1,700,000,000,000, and that
  // larger value would stay as it is. Milliseconds from before September 2001 are therefore taken
  // for seconds.
  return time < 1_000_000_000_000 ? time * 1000 : time
}

export function formatDateTime(value: unknown, pattern = 'YYYY-MM-DD HH:mm'): string {
  const time = toTimestampMs(value)
  if (typeof time === 'string') return time
  const date = new Date(time)
  if (Number.isNaN(date.getTime())) return String(value)
  return pattern
    .replace('YYYY', String(date.getFullYear()))
    .replace('MM', twoDigits(date.getMonth() + 1))
    .replace('DD', twoDigits(date.getDate()))
    .replace('HH', twoDigits(date.getHours()))
    .replace('mm', twoDigits(date.getMinutes()))
    .replace('ss', twoDigits(date.getSeconds()))
}

/** The service writes minutes as clocks in China show them; other texts stay. */
export function formatServiceTime(text: string, format: (time: number) => string = formatDateTime): string {
  const [, day, minute] = /^(\d{4}-\d\d-\d\d) (\d\d:\d\d)$/.exec(text) ?? []
  return day ? format(Date.parse(`${day}T${minute}+08:00`)) : text
}

export function formatRelativeTime(value: unknown, now = Date.now()): string {
  const time = toTimestampMs(value)
  if (typeof time === 'string') return time
  if (!(time > 0) || Number.isNaN(new Date(time).getTime())) return ''
  const age = now - time
  // A time ahead of `now` has a negative age and ends here too.
  if (age < 60_000) return '刚刚'
  if (age < 3_600_000) return `${Math.floor(age / 60_000)}分钟前`
  if (age < day) return `${Math.floor(age / 3_600_000)}小时前`
  if (time >= new Date(now).setHours(0, 0, 0, 0) - day) return '昨天'
  const sameYear = new Date(time).getFullYear() === new Date(now).getFullYear()
  return formatDateTime(time, sameYear ? 'MM-DD' : 'YYYY-MM-DD')
}

/** "今天", "昨天" or the date. */
export function formatDay(value: unknown, now = Date.now()): string {
  const date = (time: unknown) => formatDateTime(time, 'YYYY-MM-DD')
  const shown = date(value)
  // Half a day before today's midnight is about noon yesterday, which stays on yesterday's date
  // even when a clock change makes that day 23 or 25 hours long.
  return shown === date(now) ? '今天' : shown === date(new Date(now).setHours(0, 0, 0, 0) - day / 2) ? '昨天' : shown
}

/** "6月3日 08:05" */
export function formatMonthDayTime(date: Date): string {
  return `${date.getMonth() + 1}月${date.getDate()}日 ${formatDateTime(date.getTime(), 'HH:mm')}`
}

function twoDigits(number: number): string {
  return String(number).padStart(2, '0')
}
