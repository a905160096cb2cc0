import { gameTipUrl } from '@/board/drawing/art'
import { gameSoundNames } from '@/services/sound/sound-player'

const labels = [
  ...[
    'account_sheng', 'account_fu', 'account_he', 'button_normal_bg', 'button_main_bg', 'button_new', 'button_fight', 'button_again', 'button_share', 'button_text_analyse',
    'headimg_err', 'sheng', 'fu', 'he', 'button_small_share', 'button_small_fupan', 'button_small_another', 'button_small_retry',
    'button_small_next', 'button_small_nextlevel', 'button_small_again', 'button_small_other', 'button_small_following',
  ].map((name) => `/static/velk-menu-icons/${name}.png`),
  ...['button_normal_bg', 'button_main_bg', 'button_cancel', 'button_quit', 'button_define', 'button_agree', 'button_disagree'].map((name) => `/static/velk-popup/${name}.png`),
]

/** What opens over a room between two players. */
const menus = [
  'leave', 'huiqi', 'lose', 'he', 'setting', 'disabled_huiqi', 'disabled_lose', 'disabled_he',
  'img', 'img_disabled', 'text', 'text_disabled', 'send_message', 'stop_all', 'cancel_all',
].map((name) => `/static/velk-menu-icons/button_${name}.png`)

/** A browser forgets pictures that nobody holds. */
const held = new Map<string, HTMLImageElement>()

/** Whatever a game shows later is fetched once its board stands: the network may be gone by then. */
export function holdRoomPictures({ online = false } = {}): void {
  for (const address of [...labels, ...gameSoundNames.map(gameTipUrl), ...(online ? menus : [])]) {
    if (held.has(address)) continue
    const picture = new Image()
    picture.src = address
    picture.onerror = () => held.delete(address)
    held.set(address, picture)
  }
}
