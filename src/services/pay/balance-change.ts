/** The user's balance is another one than a moment ago. */
export const balanceChangeEvent = 'lesson:balanceChange'

declare module '@/kit/events' {
  interface AppEvents {
    'lesson:balanceChange': undefined
  }
}
