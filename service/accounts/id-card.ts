const weights = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]
const checkDigits = '10X98765432'

/** Whether there can be a card with this number: a real day of birth, and the last digit follows from the others. */
export function isIdCard(number: string): boolean {
  const [, year, month, day] = /^[1-9]\d{5}((?:19|20)\d\d)(\d\d)(\d\d)\d{3}[\dX]$/.exec(number) ?? []
  const birth = `${year}-${month}-${day}`
  if (!year || Number.isNaN(Date.parse(birth)) || !new Date(birth).toISOString().startsWith(birth)) return false
  const sum = weights.reduce((total, weight, index) => total + weight * Number(number[index]), 0)
  return number[17] === checkDigits[sum % 11]
}

/** What is kept of it. */
export function maskedIdCard(number: string): string {
  return `${number.slice(0, 3)}${'*'.repeat(13)}${number.slice(-2)}`
}
