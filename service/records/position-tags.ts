/*
 * Keeps a user's named tags in collect_tag and their links to collected positions in
 * collect_tagged. Single tags are read, changed and removed through the table with uid beside id,
 * so an id of another user matches no row. Links are written in bulk by SQL that takes the ids as
 * JSON lists. A link has no uid of its own, so binding and unbinding have to check the owner
 * through the tables that it points to.
 */
import type { CollectedPosition, PositionTag } from '@/core/protocol/collections'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Table } from '../core/store'

interface Tag {
  id?: number
  uid: number
  name: string
}

/** What people call the positions that they collect. */
export class PositionTags {
  private readonly core: Core
  private readonly tags: Table<Tag>

  constructor(core: Core) {
    this.core = core
    this.tags = core.store.table('collect_tag')
  }

  list(uid: number): PositionTag[] {
    const sql = 'select id, name, (select count(*) from collect_tagged where tag = id) as nums from collect_tag where uid = ? order by id'
    return this.core.store.rows(sql, uid).map(({ id, name, nums }) => ({ id: Number(id), name: String(name), nums: Number(nums) }))
  }

  /** Those of a collected position. */
  of(item: number): CollectedPosition['tags'] {
    const sql = 'select id, name from collect_tagged join collect_tag on id = tag where collect = ? order by id'
    return this.core.store.rows(sql, item).map(({ id, name }) => ({ id: Number(id), name: String(name) }))
  }

  add(uid: number, name: string): void {
    this.tags.put({ uid, name })
  }

  rename(uid: number, id: number, name: string): void {
    // Looks for uid and id together: a tag of somebody else is refused just like one that does not
    // exist.
    const tag = this.tags.get({ uid, id })
    if (!tag) throw refuse('标签不存在')
    this.tags.put({ ...tag, name })
  }

  remove(uid: number, id: number): void {
    // The trigger collect_tag_gone takes the links of a removed tag along.
    this.tags.remove({ uid, id })
  }

  /** Only his own tags and positions. */
  bind(uid: number, items: readonly number[], tags: readonly number[]): void {
    // Pairs each chosen position with each chosen tag of the same user: 2 positions and 3 tags
    // give 6 links. A pair that is already there breaks the primary key and is ignored, so binding
    // twice changes nothing.
    const sql = `
      insert or ignore into collect_tagged (collect, tag) select collect.id, collect_tag.id from collect join collect_tag using (uid)
      where uid = ? and kind = 'fen' and collect.id in (select value from json_each(?)) and collect_tag.id in (select value from json_each(?))`
    this.core.store.write(sql, uid, JSON.stringify(items), JSON.stringify(tags))
  }

  unbind(uid: number, items: readonly number[], tags: readonly number[]): void {
    const sql = `
      delete from collect_tagged where collect in (select value from json_each(?)) and tag in (select value from json_each(?))
      and tag in (select id from collect_tag where uid = ?)`
    this.core.store.write(sql, JSON.stringify(items), JSON.stringify(tags), uid)
  }
}
