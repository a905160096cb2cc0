/** The user has said what he would like to learn: what was recommended to him is out of date. */
export const interestChangeEvent = 'lesson:interestsChanged'

declare module '@/kit/events' {
  interface AppEvents {
    'lesson:interestsChanged': undefined
  }
}
