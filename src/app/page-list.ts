/*
 * Turns a table of routes into the entries from which pages are opened. The route does double
 * duty: it is the path of the screen's `.vue` file, and its second part decides to which tab the
 * page belongs. Rows are read once, when the module loads, while a screen's code is imported when
 * the entry's `load` is called, apart from the first tab's, which is there from the start. With
 * test hooks on, sample pages join the same list; the tabs have a short list of their own.
 */
import type { Component } from 'vue'
import type { PageEntry, Tab } from '@/kit/pages'

/**
 * What a row may choose about its page. The tab and the loader are left out because they follow
 * from the route.
 */
type Look = Pick<PageEntry, 'background' | 'className' | 'keyboard' | 'toasts'>

/** Cards on a grey ground. */
const light: Look = { className: 'mn-light' }
/**
 * A row's look stands in for `light` as a whole and isn't merged with it, so pages that name this
 * one or `black` get a background but no `mn-light` class.
 */
const white: Look = { background: '#ffffff' }
const black: Look = { background: '#000000' }
/** Board pages: wood to the edge, under a lamp over the board, and nothing lies over the board. */
const wooden: Look = { background: 'var(--mn-wood-table)', className: 'mn-wooden', toasts: 'on-bar' }

const roomLook: Look = { ...wooden, keyboard: 'nothing' }

/**
 * A row without a look is given `light`. Titles may repeat, as 残局闯关 does on three pages, so a page
 * is known by its route. The types can't check that a route has its file: a wrong one shows only
 * when the page is loaded.
 */
const rows: [route: string, title: string, look?: Look][] = [
  ['pages/tabs/play', '下棋'],
  ['pages/common/web-shell', '网页', white],
  ['pages/common/agreement', '协议'],
  ['pages/login/index', '登录', { ...white, toasts: 'on-bar' }],
  ['pages/tabs/practice', '练棋'],
  ['pages/tabs/learn', '学棋'],
  ['pages/tabs/world', '棋界'],
  ['pages/tabs/mine', '我的'],
  ['pages/play/match', '棋力测评'],
  ['pages/play/room', '真人对弈', roomLook],
  ['pages/play/spectate-guide', '棋局导航', wooden],
  ['pages/play/invite', '好友对战'],
  ['pages/play/ai-guanka', 'AI博弈'],
  ['pages/play/ai-match', 'AI博弈'],
  ['pages/play/ai-pu', '藏经阁'],
  ['pages/play/ai-fen-edit', '编辑局面', wooden],
  ['pages/play/ai-setup', '人机对战'],
  ['pages/play/ai-rank-list', '人机排行榜'],
  ['pages/play/ai-room', '人机对战', wooden],
  ['pages/analyse/index', '复盘拆解', wooden],
  ['pages/analyse/report', 'AI复盘', wooden],
  ['pages/practice/opening', '开局库'],
  ['pages/practice/tree', '大师开局', wooden],
  ['pages/practice/ending', '残局库', wooden],
  ['pages/practice/ending-catalog', '残局库'],
  ['pages/practice/guide', 'AI私教'],
  ['pages/practice/ai-vip', 'AI会员'],
  ['pages/practice/endgame', '残局闯关'],
  ['pages/practice/endgame-levels', '残局闯关'],
  ['pages/practice/mistake-drill', '失误练习', wooden],
  ['pages/practice/endgame-play', '残局闯关', wooden],
  ['pages/manual/search', '棋谱搜索'],
  ['pages/manual/detail', '棋谱', wooden],
  ['pages/manual/comment', '棋谱评论', white],
  ['pages/manual/create', '创建棋谱', wooden],
  ['pages/manual/players', '棋手库'],
  ['pages/manual/player-detail', '棋手'],
  ['pages/manual/player-vs', '交手对局'],
  ['pages/manual/chess-record', '我的棋谱'],
  ['pages/manual/my-publish', '我的创建'],
  ['pages/manual/collect', '棋谱/局面收藏'],
  ['pages/manual/collect-cate', '目录棋谱'],
  ['pages/manual/collect-fen-cate', '目录局面'],
  ['pages/association/index', '棋社'],
  ['pages/association/detail', '棋社'],
  ['pages/association/members', '棋社成员'],
  ['pages/association/tables-admin', '棋桌管理'],
  ['pages/lesson/list', '全部课程'],
  ['pages/lesson/category', '全部分类'],
  ['pages/lesson/choose', '兴趣选择'],
  ['pages/lesson/detail', '课程详情'],
  ['pages/lesson/evaluate', '评价课程'],
  ['pages/lesson/evaluate-list', '评价'],
  ['pages/lesson/practice', '练一练', wooden],
  ['pages/lesson/comment-detail', '评论详情', white],
  ['pages/lesson/lesson-detail-more', '课程详情'],
  ['pages/lesson/player', '课时播放', black],
  ['pages/lesson/teacher-list', '讲师团队'],
  ['pages/lesson/teacher-detail', '讲师'],
  ['pages/lesson/series', '课程系列'],
  ['pages/lesson/my-lesson', '我的课程'],
  ['pages/lesson/sign-in', '每日签到'],
  ['pages/lesson/sign-in-reward', '我的签到奖励'],
  ['pages/lesson/study-time', '学习时长'],
  ['pages/lesson/posts', '讨论区'],
  ['pages/lesson/post-detail', '帖子详情', white],
  ['pages/lesson/post-comment-reply', '评论详情', white],
  ['pages/lesson/post-send', '发帖'],
  ['pages/lesson/group-chat', '群聊'],
  ['pages/lesson/order', '购买课程'],
  ['pages/lesson/lesson-download', '离线下载'],
  ['pages/lesson/my-cache', '我的缓存'],
  ['pages/messages/index', '我的消息'],
  ['pages/messages/chat', '私信'],
  ['pages/messages/action', '互动消息'],
  ['pages/messages/share-pick', '发送给'],
  ['pages/messages/pick-content', '选择内容'],
  ['pages/user/profile', '个人主页'],
  ['pages/user/follow', '关注/粉丝'],
  ['pages/user/search', '搜索用户'],
  ['pages/user/blacklist', '黑名单'],
  ['pages/world/event-hub', '赛事库'],
  ['pages/world/event-list', '最新赛事'],
  ['pages/world/event-latest-games', '最新棋谱'],
  ['pages/world/event-detail', '赛事详情'],
  ['pages/world/rank', '排行榜'],
  ['pages/teacher/center', '讲师个人中心'],
  ['pages/teacher/apply', '申请成为讲师'],
  ['pages/teacher/cash', '讲师收入提现'],
  ['pages/teacher/chess', '练一练管理'],
  ['pages/mine/copper', '铜钱'],
  ['pages/mine/balance', '我的余额'],
  ['pages/mine/reward', '我的佣金'],
  ['pages/mine/withdraw', '佣金提现'],
  ['pages/mine/team', '邀请好友'],
  ['pages/mine/wallet-detail', '流水明细'],
  ['pages/mine/pay-result', '支付结果'],
  ['pages/mine/coupon', '我的代金券'],
  ['pages/mine/coupon-exchange', '兑换中心'],
  ['pages/mine/vip', '课程VIP'],
  ['pages/mine/vip-pay', '购买VIP'],
  ['pages/mine/stats', '统计信息'],
  ['pages/mine/score-record', '等级分变动'],
  ['pages/mine/favorites', '我的收藏'],
  ['pages/mine/feedback', '问题反馈'],
  ['pages/mine/report', '我的举报'],
  ['pages/mine/friends', '好友'],
  ['pages/mine/history', '观看历史'],
  ['pages/mine/recent', '最近对局'],
  ['pages/mine/settings', '设置'],
  ['pages/mine/about', '关于我们'],
  ['pages/mine/profile-edit', '编辑资料'],
  ['pages/mine/realname', '实名认证'],
  ['pages/mine/phone', '换绑手机'],
  ['pages/mine/bind-account', '绑定账号'],
  ['pages/mine/account-cancel', '注销账号', { ...light, toasts: 'below-bar' }],
]

/**
 * A module as the lazy globs give it. `home` needs no such wrapper, as its glob already picks the
 * default export.
 */
type Screen = { default: Component }

/** A screen stands where its route says. */
const screens = import.meta.glob<Screen>(['../pages/*/[a-z]*.vue', '!../pages/samples/*', '!../pages/tabs/play.vue'])
/** Nearly every start opens this one: it comes with the app's own script. */
const home = import.meta.glob<Component>('../pages/tabs/play.vue', { eager: true, import: 'default' })

/**
 * Only builds the path; nothing is imported until the returned function runs. `pages/play/room`
 * becomes `../pages/play/room.vue`, written just like the keys of the globs, so patterns and path
 * have to change together.
 */
function loader(route: string): () => Promise<Component> {
  const file = `../${route}.vue`
  return async () => {
    // The lazy glob leaves the first tab out, hence the look into `home`. For a path in neither
    // map the optional call gives undefined, which leads to the error below; a failed import
    // rejects with its own error instead.
    const screen = home[file] ?? (await screens[file]?.())?.default
    if (!screen) throw new Error(`no screen for ${route}`)
    return screen
  }
}

/** The tab on which the way to the pages of an area begins; to others it is the first. */
const tabsOfAreas: Readonly<Record<string, string>> = {
  analyse: 'practice', practice: 'practice', manual: 'practice',
  lesson: 'learn',
  association: 'world', messages: 'world', user: 'world', world: 'world',
  mine: 'mine', teacher: 'mine',
}

/**
 * `pages/lesson/order` has `lesson` as its second part, which gives `pages/tabs/learn`. Areas that
 * the table doesn't name, such as `play`, `login` and `common`, fall to `pages/tabs/play`.
 */
function tabOf(route: string): string {
  return `pages/tabs/${tabsOfAreas[route.split('/')[1] ?? ''] ?? 'play'}`
}

export const pages: PageEntry[] = rows.map(([route, title, look = light]) => ({ route, title, ...look, tab: tabOf(route), load: loader(route) }))

if (__TEST_HOOKS__) {
  const samples = import.meta.glob<Screen>('../pages/samples/[a-z]*.vue')
  for (const [file, load] of Object.entries(samples)) {
    // The way back from file to route: `../pages/samples/x.vue` loses three characters in front
    // and four at the end and becomes `pages/samples/x`.
    const route = file.slice('../'.length, -'.vue'.length)
    // These entries have neither look nor tab, and load through this glob's own function, since
    // `screens` leaves the samples out.
    pages.push({ route, title: '样品', load: async () => (await load()).default })
  }
}

/**
 * Each of these routes also has a row above with the same text as its title, so a tab is renamed
 * in both places.
 */
export const tabs: Tab[] = [
  { route: 'pages/tabs/play', text: '下棋' },
  { route: 'pages/tabs/practice', text: '练棋' },
  { route: 'pages/tabs/learn', text: '学棋' },
  { route: 'pages/tabs/world', text: '棋界' },
  { route: 'pages/tabs/mine', text: '我的' },
]
