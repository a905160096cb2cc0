/*
 * Builds the openers of the pages reached from one lesson. They put encoded ids into addresses and
 * navigate there; the search tree also gets a starting position, which travels by handoff and not
 * in the address.
 */
import type { LessonFacts } from '@/components/lesson/lesson-facts'
import { lessonPage } from '@/components/lesson/lesson-page'
import { replacePage } from '@/kit/pages'
import { gateLessonDetail, withFromParam } from '@/services/membership/purchase-gate'
import { handoffToOpeningTree } from '@/utils/handoff'
import { navigatePage } from '@/utils/navigation'

type Id = string | number

const addressOf = (page: string, id: Id) => `/pages/${page}${encodeURIComponent(id)}`

/** Where a lesson's pages lead. */
export function lessonLinks(id: string) {
  return {
    openTeacher: (teacher: Id) => void navigatePage(addressOf('lesson/teacher-detail?id=', teacher)),
    /** Takes the place of this page: the way back leads to where the user came from. */
    openOther(lesson: Id): void {
      // Compared as text because a lesson id may come as a number: 7 and "7" are the same page,
      // which is left alone.
      if (String(lesson) !== id) replacePage(lessonPage(lesson)).catch(() => undefined)
    },
    openSeries: (series: number) => void navigatePage(addressOf('lesson/series?id=', series)),
    openGroup: (channel: string) => void navigatePage(addressOf('lesson/group-chat?channel=', channel)),
    openMembership: () => void navigatePage(withFromParam(addressOf('mine/vip?lessonId=', id), gateLessonDetail)),
    openClub: ({ club }: LessonFacts) => void (club && navigatePage(addressOf('association/detail?number=', club))),
    /** Its chapters by what was played from its first position. */
    openSearchTree({ bookname, initFen, firstHand }: LessonFacts): void {
      // "2" is handed over as 2, but "b" is no number and becomes 0; `role` below is 'b' for both.
      handoffToOpeningTree({ initFen, firstHand: Number(firstHand) || 0 })
      const role = firstHand === '2' || firstHand === 'b' ? 'b' : 'r'
      // An empty bookname leaves the address without a name.
      const name = bookname && `&name=${encodeURIComponent(`搜章节 - ${bookname}`)}`
      void navigatePage(`${addressOf('practice/tree?cateType=l&infoUid=', id)}&role=${role}${name}`)
    },
  }
}
