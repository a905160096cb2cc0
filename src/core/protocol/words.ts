/** The app looks for these in the service's messages and texts; the service uses them for nothing else. */
export const words = {
  /** getData refuses the paid engine: the app goes back to the free one. */
  paidEngine: 'VIP',
  paywall: '开通VIP可',
  /** leaveRoom: the user is out already, or the game has just ended. */
  roomDissolved: '解散',
  roomMissing: '房间不存在',
  gameOver: '游戏已结束',
  /** Challenges. */
  challengeRunning: '约战中',
  challengeMissing: '没有约战信息',
  playing: '下棋',
  /** A success: the app joins the room that comes with it. */
  tableTaken: '该桌已有人',
  featureClosed: '没有开启',
  unknownUser: '没有用户信息',
  notConfigured: '缺少配置',
  likeGone: '删除成功',
  /** Reasons for the end of a game. */
  timeOut: '超时',
  stalemate: '困毙',
  checkmate: '将死',
  mate: '绝杀',
  /** State of a membership: for ever, or followed by " N 天". */
  forEver: '永久',
  remaining: '剩余',
} as const
