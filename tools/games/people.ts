import { lessonAiLevelRow } from '../../src/rules/ai-level'
import { strengthOfLevel, type Strength } from '../../service/engine/levels'

/** Someone who plays in the games of the base. */
export interface Person {
  /** A player of the library, or the computer's level. */
  id: number
  name: string
  strength: Strength
}

/** He has a page, and the class that he is found in. */
export interface Master extends Person {
  cat: string
  /** Stands before the name. */
  level: string
}

interface MasterClass {
  cat: string
  level: string
  names: string
  /** The positions that they look at for each move: the first one's and the last one's. */
  nodes: readonly [most: number, fewest: number]
}

const classes: readonly MasterClass[] = [
  { cat: '冠军', level: '特级大师', names: '顾云岫 沈砚秋 陆怀松 祁望山 江屿川', nodes: [30_000, 24_000] },
  { cat: '特大', level: '特级大师', names: '贺兰舟 裴长庚 乔松年 温如岳 卫听澜 岑远山 柏青崖', nodes: [23_000, 16_000] },
  { cat: '大师', level: '大师', names: '宋停云 叶知秋 郭晚照 韩溪亭 邵临川 龚九皋 傅寒石 尹鹤鸣 施望舒', nodes: [16_000, 9000] },
  { cat: '女子', level: '女子大师', names: '林疏影 苏晚晴 方若蘅 容青黛 姜采薇 白露凝', nodes: [14_000, 7000] },
  { cat: '业余', level: '业余大师', names: '罗大川 丁石桥 毛小满 万家灯 鲁一舟', nodes: [6000, 3000] },
  { cat: '海外', level: '国际大师', names: '陈南屿 黄槟城 阮文江 李湄河 吴狮城', nodes: [12_000, 5000] },
  { cat: '其他', level: '棋协大师', names: '崔半山 杜三省 范蠡湖', nodes: [8000, 5000] },
]

export const masters: readonly Master[] = classes.flatMap(({ cat, level, names, nodes: [most, fewest] }) =>
  names.split(' ').map((name, index, all) => {
    const nodes = Math.round(most - ((most - fewest) * index) / (all.length - 1))
    return { id: 0, cat, level, name, strength: { multiPv: 1, nodes, varies: true } }
  }),
).map((master, index) => ({ ...master, id: index + 1 }))

const amateurNames =
  '楚河渔夫 马走斜日 山城老炮 卒子过河 茶馆阿福 夜半灯花 不悔棋 车马炮兵 南门老李 江边对弈 一炮当先 九宫闲人 ' +
  '铁门栓 清风徐来 老槐树下 半壶米酒 双车错 平局大王 小镇青年 月落乌啼 棋盘山人 海底捞月 星期五 老兵不死'

/** They play well enough to enjoy it, and badly enough for it to be fun. */
export const amateurs: readonly Person[] = amateurNames.split(' ').map((name, index) => ({
  id: masters.length + index + 1, name, strength: { multiPv: 4, nodes: 2500 + 100 * index, freedom: 60 - 2 * index },
}))

/** The highest levels look longer than a whole base of games has time for. */
export const bots: readonly Person[] = [7, 8, 9, 10, 11, 12].map((level) => {
  const { nodes = Infinity, ...strength } = strengthOfLevel(level)
  return { id: level, name: lessonAiLevelRow.name, strength: { ...strength, movetime: undefined, nodes: Math.min(nodes, 3000 * level) } }
})
