/** Somebody has paid for a course, for a whole series, or for a course that he gives away. */
export const buySuccessEvent = 'lesson:buySuccess'

declare module '@/kit/events' {
  interface AppEvents {
    /** The other one is "". */
    'lesson:buySuccess': { id: string; seriesId: string }
  }
}
