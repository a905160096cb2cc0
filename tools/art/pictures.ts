import { analyse } from './analyse'
import { brand } from './brand'
import { chessRoom } from './chess-room'
import { chessVelk } from './chess-velk'
import { grain } from './grain'
import { inviteBanner } from './invite-banner'
import { launcher } from './launcher'
import { lesson } from './lesson'
import { loginIcons } from './login-icons'
import { messages } from './messages'
import { pay } from './pay'
import type { Picture } from './picture'
import { play } from './play'
import { player } from './player'
import { practice } from './practice'
import { tab } from './tab'
import { velkEmoji } from './velk-emoji'
import { velkIcons } from './velk-icons'
import { velkMenuIcons } from './velk-menu-icons'
import { velkPopup } from './velk-popup'

/** Every picture of the app. */
export const pictures: Picture[] = [
  ...brand, ...chessRoom, ...chessVelk, ...tab, ...velkMenuIcons, ...velkPopup, ...grain,
  ...velkEmoji, ...velkIcons, ...loginIcons, ...practice, ...analyse, ...pay, ...lesson, ...inviteBanner, ...messages, ...player, ...play, ...launcher,
]
