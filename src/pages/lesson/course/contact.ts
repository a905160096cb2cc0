import type { LessonFacts } from '@/components/lesson/lesson-facts'
import { copyText } from '@/kit/clipboard'
import { toast } from '@/kit/dialogs'
import { chooseAction } from '@/utils/action-sheet'
import { openExternalUrl } from '@/utils/web/external-url'

interface ContactWays {
  lesson: LessonFacts
  /** Shows the code that leads to the teacher in WeChat. */
  showCode(): void
  /** Where the lesson has a group of its own. */
  openGroup?: () => void
  /** Offers the teacher's own group in QQ. */
  qqGroupOf?: string
}

/** Lets the user choose how he asks about a lesson. */
export async function chooseContact({ lesson, showCode, openGroup, qqGroupOf }: ContactWays): Promise<void> {
  const { weixinQrcode, qq, qqHref, qqGroup, qqGroupLink } = lesson
  const ways = [
    weixinQrcode && { name: '微信咨询', note: '点击查看二维码', open: showCode },
    qq && { name: 'QQ咨询', note: `QQ：${qq}`, open: () => openQq(qqHref, qq, 'QQ 号已复制', '暂时无法打开 QQ 会话') },
    openGroup && { name: '课程交流群', note: '点击直接进群', open: openGroup },
    qqGroupOf !== undefined && qqGroup && {
      name: `${qqGroupOf}讲师交流群`, note: `QQ群：${qqGroup}`, open: () => openQq(qqGroupLink, qqGroup, 'QQ 群号已复制', '暂时无法打开 QQ 群'),
    },
  ].filter((way) => typeof way === 'object')
  if (!ways.length) return toast('暂无咨询方式')
  void ways[await chooseAction('咨询交流', ways)]?.open()
}

/** Where the link doesn't open, its number is of use. */
async function openQq(link: string, number: string, copied: string, failed: string): Promise<void> {
  if (link && (await openExternalUrl(link))) return
  toast((await copyText(number)) ? copied : failed)
}
