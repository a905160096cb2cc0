/*
 * Holds the benefits as a fixed list and completes each entry once, when the module loads, so that
 * readers of the exported list find no field missing.
 */
import type { Benefit } from '@/core/protocol/shop'

/**
 * Entries may omit page, and the type bars isnew and val. The map below spreads each entry over
 * its defaults, so 无限提示 gets an empty page while 棋手库 keeps its own path.
 */
const benefits: readonly (Omit<Benefit, 'isnew' | 'val' | 'page'> & { page?: string })[] = [
  { name: '高级引擎', ico: 'engine', bz: '更深的分析', desc: '分析局面时使用更强的引擎，算得更深、更准。', page: '/pages/analyse/index' },
  { name: '无限分析', ico: 'analyse', bz: '不限次数', desc: '人机对弈和好友对局中，随时查看形势分析，不限次数。' },
  { name: '无限提示', ico: 'tips', bz: '不限次数', desc: '人机对弈中，随时请电脑提示下一步，不限次数。' },
  { name: '无限悔棋', ico: 'regret', bz: '不限次数', desc: '人机对弈中，悔棋不限次数。' },
  { name: 'AI私教', ico: 'guide', bz: '全阶段分析', desc: '按开局、中局、残局分析你的对局，找出常犯的错误。', page: '/pages/practice/guide?cateType=user_s' },
  { name: '棋手库', ico: 'library', bz: '棋手详情', desc: '查看棋手的对局、布局和胜率。', page: '/pages/manual/players' },
  { name: '无限收藏', ico: 'collect', bz: '棋谱和局面', desc: '收藏棋谱和局面不限数量。', page: '/pages/manual/collect' },
  { name: '棋谱导出', ico: 'export', bz: '单份和批量', desc: '把棋谱导出为文件，可以一次导出多份。', page: '/pages/manual/chess-record' },
]

/** What the AI membership opens. */
export const aiBenefits: readonly Benefit[] = benefits.map((benefit) => ({ isnew: 1, val: '', page: '', ...benefit }))
