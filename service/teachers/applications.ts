import type { TeacherStatus } from '@/core/protocol/teaching'
import type { Notices } from '../chat/notices'
import { checkWords } from '../common/moderation'
import { readPicture, type Picture } from '../common/picture'
import type { Uploads } from '../common/uploads'
import { Alarms } from '../core/alarms'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Table } from '../core/store'
import type { Lessons } from '../lessons/lessons'

/** What somebody says of himself who wants to teach. */
interface Applicant {
  name: string
  /** Plain text. */
  about: string
  qq: string
  qqgroup: string
  /** The paths of his pictures: his code in WeChat, and himself. */
  code: string
  photo: string
}

interface Application extends Applicant {
  uid: number
  status: TeacherStatus
  at: number
  /** When it is accepted by itself; missing where somebody has to decide. */
  due?: number
}

interface Parts {
  lessons: Lessons
  notices: Notices
  uploads: Uploads
}

/** In a demo database nobody is there to decide. */
const demoSeconds = 60
const title = '讲师'

/** Who wants to teach, and what became of it. */
export class Applications {
  private readonly core: Core
  private readonly parts: Parts
  private readonly rows: Table<Application>
  private readonly alarms: Alarms

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.rows = core.store.table('teacher_application')
    this.alarms = new Alarms(core)
  }

  get(uid: number): Application | undefined {
    return this.rows.get({ uid })
  }

  put(application: Application): void {
    this.rows.put(application)
  }

  /** The first time, or again while it waits. `code` and `photo` are new pictures as data URLs, or the addresses of those that stay. */
  apply(uid: number, facts: Applicant): void {
    const known = this.get(uid)
    if (known?.status === 1) throw refuse('您已是讲师，无需再次申请')
    if (known?.status === -1) throw refuse('您的申请未通过审核，如有疑问请联系客服')
    for (const text of [facts.name, facts.about, facts.qq, facts.qqgroup]) checkWords(text)
    const at = seconds(this.core.clock)
    const due = this.core.store.row('select 1 from seed limit 1') ? at + demoSeconds : undefined
    const [code, photo] = [pictureOf(facts.code, known?.code), pictureOf(facts.photo, known?.photo)]
    if (!photo) throw refuse('请选择讲师相片')
    const { uploads } = this.parts
    const keep = (picture: Picture | string): string => (typeof picture === 'string' ? picture : uploads.add(picture))
    const kept = { code: keep(code), photo: keep(photo) }
    this.put({ ...facts, uid, status: 2, at, due, ...kept })
    for (const old of [known?.code, known?.photo]) if (old && !Object.values(kept).includes(old)) uploads.remove(old)
    this.wait(uid, due)
  }

  /** Answers whether there was something to decide. */
  decide(uid: number, accepts: boolean): boolean {
    const application = this.get(uid)
    if (application?.status !== 2) return false
    const { name, about, photo } = application
    const { lessons, notices } = this.parts
    this.put({ ...application, status: accepts ? 1 : -1, due: undefined })
    if (accepts) lessons.addTeacher({ uid, name, title, photo, about })
    notices.tell(uid, 'system', accepts
      ? { title: '讲师申请已通过', content: `${name}，欢迎加入讲师团队！打开「我的」中的「我是讲师」，即可查看收入、管理练一练。` }
      : { title: '讲师申请未通过', content: '很抱歉，您的讲师申请未通过审核。如有疑问，请在「问题反馈」联系客服。' })
    return true
  }

  /** After a start. */
  resume(): void {
    for (const { uid, due } of this.rows.find({ status: 2 })) this.wait(uid, due)
  }

  forget(uid: number): void {
    const application = this.get(uid)
    if (!application) return
    this.rows.remove({ uid })
    this.parts.lessons.leaveTeacher(uid)
    this.parts.uploads.remove(application.code)
    // His courses still show who teaches.
    if (application.status !== 1) this.parts.uploads.remove(application.photo)
  }

  private wait(uid: number, due?: number): void {
    // A change of the application begins the time anew.
    this.alarms.onDate(`decide ${uid}`, due ?? null, () => this.decide(uid, true))
  }
}

/** A new picture, or the path of the one that stays; "" for any other address. */
function pictureOf(sent: string, known = ''): Picture | string {
  if (sent.startsWith('data:')) return readPicture(sent)
  return known && sent.endsWith(known) ? known : ''
}
