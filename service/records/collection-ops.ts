/*
 * Serves what people collect: game records, positions, lessons, teachers and the players they
 * follow, with the folders and tags that keep order among them. Each route picks an action by a
 * word in the body from a table of functions, so that only the chosen one reads its fields and
 * runs. Records and positions are filed under a folder and added or cancelled by name, while
 * lessons, teachers and players are switched on and off by the same request. Owners of a record
 * are told when somebody newly collects it.
 */
import type {
  CollectedPosition, CollectFolder, CollectQuota, CollectsChange, CollectsQuery, FolderRequest, PositionTag, TagRequest,
} from '@/core/protocol/collections'
import { folderTypes, type FolderType } from '@/core/protocol/collections'
import { commentedTypes } from '@/core/protocol/comments'
import type { CollectedLesson, TeacherRow } from '@/core/protocol/lessons'
import type { RecordRow } from '@/core/protocol/records'
import type { Operations, Service } from '../service'
import { codeOf, entryOf, ids, list, needed, oneOf, page, text, truth, uid as readUid, whole, type Asked } from '../wire/input'
import { socketOps, type Call } from '../wire/registry'
import type { ChessRecord } from './chess-record'
import { freeItems, type Collected, type CollectKind, type PositionFilter } from './collections'
import { owners } from './played-games'
import { endOf, recordName, recordRow } from './record-view'
import { writtenPosition } from './written-position'

const longestName = 20
const longestRemark = 64
const longestWords = 80

const kinds: Readonly<Record<FolderType, CollectKind>> = { [folderTypes.chess]: 'chess', [folderTypes.fen]: 'fen' }

/**
 * One filter at a time: a tag goes before a keyword, and a keyword before the folder. With `tagid`
 * 3 and a keyword the answer is `{ tag: 3 }`; with neither, a missing `catid` becomes folder 0.
 */
function filterOf({ tagid, keyword, catid }: Asked<CollectsQuery>): PositionFilter {
  if (whole(tagid, { or: 0 })) return { tag: whole(tagid) }
  const words = text(keyword, longestWords)
  return words ? { keyword: words } : { folder: whole(catid, { or: 0 }) }
}

export function collectionOperations(service: Service): Operations {
  const { collections, folders, games, lessons, lessonView, myLessonView, notices, orders, playedGames, players, positionTags, records, teacherView } = service

  // Folder 0 stands for no folder and isn't looked up; another one has to be this person's and of
  // the same kind.
  function folderOf(uid: number, kind: CollectKind, { catid }: Asked<CollectsChange>): number {
    const folder = whole(catid, { or: 0 })
    if (folder) folders.need(uid, folder, kind)
    return folder
  }

  function tellOwners(uid: number, record: ChessRecord): void {
    const { id = 0 } = record
    // A set, so that somebody who is named twice among the owners is told once.
    for (const owner of new Set(owners(record))) {
      // The last argument is the same whenever this person collects this record, also after he
      // dropped it in between.
      notices.tellOf(owner, 'collect', { id, uid, content: '', type: commentedTypes.record, title: recordName(record) }, `chess ${id} ${uid}`)
    }
  }

  /** Who has collected a record keeps it, also when it isn't shown to others any more. */
  function collectRecords(uid: number, chessids: readonly number[], folder: number): void {
    // Only records that he hasn't collected yet are asked of `playedGames.need`. This has to run
    // before `file`, after which all of them would count as collected, and if it throws for one
    // id, none of them is filed.
    const added = chessids.filter((id) => !collections.has(uid, 'chess', String(id))).map((id) => playedGames.need(id, uid))
    // Gets the ids that he already had too, with the folder of this request.
    collections.file(uid, 'chess', chessids.map(String), { folder })
    for (const record of added) tellOwners(uid, record)
  }

  function changeRecords(uid: number, body: Asked<CollectsChange>): void {
    // The folder is read and checked for "add" only; dropping works by the ids alone.
    if (oneOf(body.collectType, ['add', 'cancel']) === 'add') collectRecords(uid, ids(body.id), folderOf(uid, 'chess', body))
    else collections.drop(uid, 'chess', ids(body.id).map(String))
  }

  function changePositions(uid: number, body: Asked<CollectsChange>): void {
    const action = oneOf(body.collectType, ['add', 'cancel', 'remark'])
    // A remark belongs to one position, so `fen` is a single text here and a list for the other
    // actions. All go through `writtenPosition`, so that a position is found under the form it was
    // filed in.
    if (action === 'remark') return collections.remark(uid, writtenPosition(body.fen), text(body.remark, longestRemark))
    const fens = list(body.fen).map(writtenPosition)
    if (action === 'cancel') return collections.drop(uid, 'fen', fens)
    // `reverse` is left out when the request doesn't have it, so that `file` can tell "not said"
    // from an explicit 0.
    collections.file(uid, 'fen', fens, {
      folder: folderOf(uid, 'fen', body),
      knowsLimit: truth(body.quotaAware),
      ...(body.reverse !== undefined && { reverse: truth(body.reverse) ? 1 : 0 }),
    })
  }

  // For positions `ref` is the position itself, while `id` is the number of the collected entry,
  // by which its tags are found.
  function positionRow({ id = 0, ref, reverse = 0, at, remark, folder }: Collected): CollectedPosition {
    return { id, fen: ref, reverse, addtime: at, remark, tags: positionTags.of(id), catid: folder }
  }

  function collectedLesson(id: number, call: Call): CollectedLesson {
    const lesson = lessons.need(id)
    // Only these two are taken from the row of `myLessonView`; they replace what the general row
    // may have under the same names.
    const { count, hasupdate } = myLessonView.lessonRow(lesson, call)
    return { ...lessonView.row(lesson, call), count, hasupdate }
  }

  function collected(call: Call, body: Asked<CollectsQuery>): RecordRow[] | CollectedPosition[] | CollectedLesson[] | TeacherRow[] {
    const { uid } = call
    // `satisfies` demands a function for every type of the query and yet keeps what each of them
    // returns, which the union of the result needs.
    const lists = {
      chess: () => collectedRecords(uid, body),
      fen: () => collections.positions(uid, filterOf(body), page(body, 12)).map(positionRow),
      lesson: () => collections.favourites(uid, 'lesson', page(body, 20)).map((id) => collectedLesson(id, call)),
      teacher: () => collections.favourites(uid, 'teacher', page(body, 20)).map((id) => teacherView.row(lessons.needTeacher(id), call)),
    } satisfies Record<CollectsQuery['type'], () => unknown>
    return entryOf(lists, body.type)()
  }

  function collectedRecords(uid: number, body: Asked<CollectsQuery>): RecordRow[] {
    // Unlike in `filterOf`, a missing `catid` sets no folder at all, while `catid` 0 is passed on
    // as folder 0.
    const filter = { words: text(body.title, longestWords), ...(body.catid !== undefined && { folder: whole(body.catid) }) }
    // A collected id can outlive its record; such ids are skipped after the page was cut, so 20
    // ids with one record gone give 19 rows.
    return collections.records(uid, filter, page(body, 20)).flatMap((id) => {
      const record = records.get(id)
      return record ? { ...recordRow(record), ...endOf(record) } : []
    })
  }

  function quota(uid: number): CollectQuota {
    // `limit` is the same number for members too; `vip` is what tells the app of the membership.
    const vip = orders.membership(uid).ai ? 1 : 0
    return { limit: freeItems, vip, chess: collections.count(uid, 'chess'), fen: collections.count(uid, 'fen') }
  }

  function dealFolders(uid: number, body: Asked<FolderRequest>): CollectFolder[] | CollectQuota | null {
    // Without `ctype` the request is about folders for records. Renaming and removing don't use
    // the kind, as they go by the folder's id.
    const kind = kinds[codeOf(body.ctype, folderTypes, folderTypes.chess)]
    const answers: Readonly<Record<FolderRequest['type'], () => CollectFolder[] | CollectQuota | void>> = {
      getList: () => folders.list(uid, kind),
      quota: () => quota(uid),
      add: () => folders.add(uid, kind, needed(body.name, longestName)),
      update: () => folders.rename(uid, readUid(body.id), needed(body.name, longestName)),
      delete: () => folders.remove(uid, readUid(body.id)),
      sort() {
        // Sorted first and then read again, so the answer has the new order.
        folders.sort(uid, kind, ids(body.ids))
        return folders.list(uid, kind)
      },
    }
    // Actions that return nothing answer null; the same goes for tags.
    return entryOf(answers, body.type)() ?? null
  }

  function dealTags(uid: number, body: Asked<TagRequest>): PositionTag[] | null {
    const answers: Readonly<Record<TagRequest['type'], () => PositionTag[] | void>> = {
      getList: () => positionTags.list(uid),
      add: () => positionTags.add(uid, needed(body.name, longestName)),
      update: () => positionTags.rename(uid, readUid(body.id), needed(body.name, longestName)),
      delete: () => positionTags.remove(uid, readUid(body.id)),
      // Both are lists of ids: `fenids` are those of collected positions, as `positionRow` gives
      // them out, and not the positions as text.
      bind: () => positionTags.bind(uid, ids(body.fenids), ids(body.tagids)),
      unbind: () => positionTags.unbind(uid, ids(body.fenids), ids(body.tagids)),
    }
    return entryOf(answers, body.type)() ?? null
  }

  return {
    socket: socketOps({
      'ws.wsHandler.getCollects': { who: 'user', run: collected },
      'ws.wsHandler.updateCollect': {
        who: 'user',
        mostAnHour: 3000,
        run({ uid }, body) {
          // The three switches answer whether the thing is collected or followed now; records and
          // positions answer nothing, which becomes null below.
          const changes: Readonly<Record<CollectsChange['type'], () => boolean | void>> = {
            chess: () => changeRecords(uid, body),
            fen: () => changePositions(uid, body),
            lesson: () => collections.toggle(uid, 'lesson', lessons.need(readUid(body.id)).id),
            teacher: () => collections.toggle(uid, 'teacher', lessons.needTeacher(readUid(body.id)).id),
            // Here the one who is followed comes first and the asker second, the other way round
            // than in the calls above.
            player: () => players.toggleFollow(readUid(body.id), uid),
          }
          const isNow = entryOf(changes, body.type)()
          return typeof isNow === 'boolean' ? { result: isNow ? 1 : 0 } : null
        },
      },
      'ws.wsHandler.dealCat': { who: 'user', mostAnHour: 3000, run: ({ uid }, body) => dealFolders(uid, body) },
      'ws.wsHandler.dealFenTag': { who: 'user', mostAnHour: 3000, run: ({ uid }, body) => dealTags(uid, body) },
      'game.gameHandler.userCollect': {
        who: 'user',
        mostAnHour: 3000,
        run({ uid }, { chessid }) {
          const id = readUid(chessid)
          // Read before the change, as the answer is its opposite. Dropping doesn't ask
          // `playedGames`, so a record that is no longer shown to him can still be dropped; adding
          // files it under no folder.
          const isCollected = collections.has(uid, 'chess', String(id))
          if (isCollected) collections.drop(uid, 'chess', [String(id)])
          else collectRecords(uid, [id], 0)
          return { isCollect: isCollected ? 0 : 1 }
        },
      },
      'game.gameHandler.collect': {
        who: 'user',
        run({ uid }) {
          // No record is named here: the promise hangs on the person alone. Room for one more
          // record is asked for only when the promise is switched on.
          const isPromised = games.togglePromise(uid)
          if (isPromised) collections.needRoom(uid, 'chess', 1)
          return { isCollect: isPromised ? 1 : 0 }
        },
      },
    }),
  }
}
