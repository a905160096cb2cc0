/** The open page of this lesson plays the section when it is seen again. */
export const playSectionEvent = 'lesson:playSection'

declare module '@/kit/events' {
  interface AppEvents {
    'lesson:playSection': { id: string; sid: string }
  }
}
