import { reactive } from 'vue'
import { cachedUserCard } from '@/components/user/user-card'
import { record } from '@/core/json'
import { profileAvatar } from '@/utils/pictures/avatar'
import { accountService, ensureSocketConnected } from '@/wiring'

/** The user at his place beside a board; `loadOwnPlayer` as soon as he is signed in. */
export function useOwnPlayer() {
  const player = reactive({ nickname: '我', rankText: '暂无级别', avatar: '' })

  function take(row: unknown): void {
    const { nickname, strengthname, avatar } = record(row)
    player.nickname = text(nickname) || player.nickname
    player.rankText = text(strengthname) || player.rankText
    player.avatar = profileAvatar(avatar) || player.avatar
  }

  async function loadOwnPlayer(): Promise<void> {
    // The login itself names nobody.
    take(cachedUserCard())
    try {
      await ensureSocketConnected()
      take(await accountService.getSelfMemberInfo())
    } catch {
      // What the device knows of him will do.
    }
  }

  return { player, loadOwnPlayer }
}

function text(value: unknown): string {
  return String(value ?? '').trim()
}
