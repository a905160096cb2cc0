/*
 * Answers questions about game trees: the moves played from a position, the games that passed
 * through it, and the openings they belong to. A request's type, infoUid and role are first turned
 * into a Tree, by treeOf or by the stricter ownTreeOf, and gameTrees is then asked about that
 * tree. Where the tree is null the answer is an empty list, not an error. The question about clubs
 * needs no tree and walks the list of openings instead.
 */
import { errnoBusy } from '@/core/protocol/errno'
import type { GameTree, Role, TreeGame, TreeQuery } from '@/core/protocol/trees'
import { positionAfter } from '@/rules/position'
import { readPosition } from '../engine/position'
import { clubRow } from '../clubs/club-row'
import { badRequest, refuse } from '../core/refusal'
import { recordRow } from '../records/record-view'
import type { Operations, Service } from '../service'
import { libraryPlayer, userPlayer, type Tree } from '../trees/game-trees'
import { familyOf, openingCategories, wdlOf } from '../trees/opening-categories'
import { openingAt, openings } from '../trees/openings'
import { entryOf, oneOf, page, whole, type Asked } from '../wire/input'
import { socketOps } from '../wire/registry'

const roleOf = ({ role }: Asked<TreeQuery>): Role => oneOf(role, ['r', 'b'])

export function treeOperations({ accounts, bots, clubs, gameBase, gameTrees, lessonPositions, members, playedGames, players }: Service): Operations {
  /** Null for games that their player keeps to himself. */
  function treeOf(uid: number, body: Asked<TreeQuery>): Tree | null {
    // The trees of users' own games do without the game base, so asking for them doesn't open it.
    if (body.type !== 'user_s') gameBase.open()
    const id = whole(body.infoUid, { or: 0 })
    // Sides are numbered as red 1 and black 2, so role r looks up the games the player had with
    // red.
    const played = (player: string): Tree => ({ player, side: roleOf(body) === 'r' ? 1 : 2 })
    // The entries are functions so that nothing but the chosen one runs: looking up a library
    // player or refusing a user who is no bot must not happen for other types.
    const trees: Readonly<Record<GameTree, () => Tree | null>> = {
      players: () => ({ pool: 'masters' }),
      all_s: () => ({ pool: 'amateurs' }),
      all_AI: () => ({ pool: 'computer' }),
      player: () => played(libraryPlayer(players.need(id, uid).id)),
      // An id of 0 means the asker himself, who needs no permission. For another user the
      // show_chess setting decides.
      user_s: () => (!id || members.shows(id, uid, 'show_chess') ? played(userPlayer(id || uid)) : null),
      user_AI() {
        if (!bots.levelOf(id)) throw badRequest()
        return played(userPlayer(id))
      },
    }
    return entryOf(trees, body.type)()
  }

  /** For what others don't see, however open a user is. */
  function ownTreeOf(uid: number, body: Asked<TreeQuery>): Tree | null {
    // With uid 7, an infoUid of 0 or 7 goes on to treeOf, while 8 gives null even if user 8 shows
    // his games.
    const isAnothers = body.type === 'user_s' && ![0, uid].includes(whole(body.infoUid, { or: 0 }))
    return isAnothers ? null : treeOf(uid, body)
  }

  const isExplained = (opening: number): boolean => lessonPositions.sectionsOfOpening(opening).length > 0

  /** A game that counts for all isn't shown to all. */
  function gameRows(uid: number, ids: readonly number[]): TreeGame[] {
    // Ids whose record this user may not find drop out here, after paging, so a page can hold
    // fewer rows than were asked for.
    return ids.flatMap((id) => {
      const record = playedGames.find(id, uid)
      return record ? { ...recordRow(record), addtime: record.at } : []
    })
  }

  return {
    socket: socketOps({
      'tree.treeHandler.getUserTree': {
        who: 'user',
        run({ uid }, body) {
          const tree = treeOf(uid, body)
          const position = readPosition(body.fen)
          const moves = tree ? gameTrees.moves(tree, position) : []
          // While the base is still growing, an empty answer may just be too early, so the client
          // is told to wait. Users' own games don't depend on the base, and there an empty list
          // stands.
          if (!moves.length && body.type !== 'user_s' && gameBase.isGrowing) throw refuse('棋谱库正在载入，请稍候', errnoBusy)
          return moves.map(({ move, ...outcomes }) => ({
            move, result: wdlOf(outcomes, roleOf(body)), kj: openingAt(positionAfter(position, move))?.name ?? '', nums: 0,
          }))
        },
      },
      'tree.treeHandler.getChessesByFen': {
        who: 'user',
        run({ uid }, body) {
          const tree = treeOf(uid, body)
          return tree ? gameRows(uid, gameTrees.gamesAt(tree, readPosition(body.fen), page(body, 20))) : []
        },
      },
      'tree.treeHandler.getUserKjCategories': {
        who: 'any',
        run({ uid }, body) {
          const tree = ownTreeOf(uid, body)
          return tree ? openingCategories(gameTrees.openings(tree), whole(body.pid, { or: 0 }), roleOf(body), isExplained) : []
        },
      },
      'tree.treeHandler.getAssociationKjCategories': {
        who: 'any',
        run(_call, body) {
          const pid = whole(body.pid, { or: 0 })
          // Direct children, so hasChild is a count and 0 for an opening without branches.
          const branchesOf = (id: number) => openings.filter(({ parent }) => parent === id)
          return branchesOf(pid).map(({ id, name }) => {
            const club = clubs.ofOpening(id)
            return { id, name, hasChild: branchesOf(id).length, ...(club && { associationInfo: clubRow(club, accounts) }) }
          })
        },
      },
      'tree.treeHandler.getChessesByCid': {
        who: 'any',
        run({ uid }, body) {
          const tree = ownTreeOf(uid, body)
          return tree ? gameRows(uid, gameTrees.gamesOf(tree, familyOf(whole(body.cid)), page(body, 20))) : []
        },
      },
    }),
  }
}
