import { lessonAiLevelRow } from '../../src/rules/ai-level'
import { strengthOfLevel, type Strength } from '../../service/engine/levels'

/** Someone who plays in the games of the base. */
export interface Person {
  /** A player of the library, or the computer's level. */
  id: number
  name: string
  /** By how many plies he looks less far than he could, at most. */
  haste: number
  /** Of the computer's level. */
  strength?: Strength
}

/** He has a page, and the class that he is found in; an amateur has neither. */
export interface Player extends Person {
  cat: string
  /** Stands before the name. */
  level: string
}

interface PlayerClass {
  cat: string
  level: string
  /** The first one's and the last one's. */
  haste: readonly [least: number, most: number]
  names: string
}

/** The ids follow this order: new names come last. */
const classes: readonly PlayerClass[] = [
  { cat: '冠军', level: '特级大师', haste: [0, 0], names: '顾云岫 沈砚秋 陆怀松 祁望山 江屿川' },
  { cat: '特大', level: '特级大师', haste: [0, 1], names: '贺兰舟 裴长庚 乔松年 温如岳 卫听澜 岑远山 柏青崖' },
  { cat: '大师', level: '大师', haste: [1, 3], names: '宋停云 叶知秋 郭晚照 韩溪亭 邵临川 龚九皋 傅寒石 尹鹤鸣 施望舒' },
  { cat: '女子', level: '女子大师', haste: [1, 4], names: '林疏影 苏晚晴 方若蘅 容青黛 姜采薇 白露凝' },
  { cat: '业余', level: '业余大师', haste: [3, 5], names: '罗大川 丁石桥 毛小满 万家灯 鲁一舟' },
  { cat: '海外', level: '国际大师', haste: [2, 5], names: '陈南屿 黄槟城 阮文江 李湄河 吴狮城' },
  { cat: '其他', level: '棋协大师', haste: [3, 4], names: '崔半山 杜三省 范蠡湖' },
  {
    cat: '', level: '', haste: [6, 8],
    names:
      '楚河渔夫 马走斜日 山城老炮 卒子过河 茶馆阿福 夜半灯花 不悔棋 车马炮兵 南门老李 江边对弈 一炮当先 九宫闲人 ' +
      '铁门栓 清风徐来 老槐树下 半壶米酒 双车错 平局大王 小镇青年 月落乌啼 棋盘山人 海底捞月 星期五 老兵不死',
  },
  { cat: '特大', level: '特级大师', haste: [0, 1], names: '闻人霁 晏北辰 谷雨声 骆一苇 穆归田 鄢秋水 屠苏年 简书航' },
  {
    cat: '大师', level: '大师', haste: [1, 3],
    names:
      '阎松涛 詹雪桥 项晓岚 费长风 管夷初 柯南枝 尚青阳 薄暮云 秦关月 梅溪桥 童远帆 霍沧浪 纪晨钟 虞山樵 ' +
      '常半夏 汤谷旦 钟鼎石 褚河清 聂寒江 康庄道 甘棠荫 武陵渔 易水寒 祝东篱 牧云川 戚继舟 向晚舟 卓立峰',
  },
  { cat: '女子', level: '女子大师', haste: [1, 4], names: '阮初雪 洛微澜 颜如初 池映月 沐清欢 黎半夏 温酒酒 时雨桐 柳烟岚 花千树' },
  { cat: '业余', level: '业余大师', haste: [3, 5], names: '石敢当 牛得草 高粱红 田埂上 车前草 古道西 金不换 雷阵雨 米满仓 桂花树' },
  { cat: '海外', level: '国际大师', haste: [2, 5], names: '郑椰城 潘湄南 杨檀香 刘温哥 谢悉尼 许巴黎 何金边 邱古晋' },
  { cat: '其他', level: '棋协大师', haste: [3, 4], names: '史可凡 左思远 关山度 司徒朗 巫峡云' },
  {
    cat: '', level: '', haste: [6, 8],
    names:
      '巷口棋摊 过河小卒 单车走天下 半夜鸡叫 象眼难塞 蹩脚马 空头炮手 老帅别跑 三步一叹 晚饭后再来 钓鱼不带饵 阿婆的孙子 ' +
      '落子有声 豆浆油条 城东一棵松 将五平六 雨天打伞 早班公交 士可杀 西瓜太郎 胖头鱼 慢三拍 老座钟 屋顶上的猫',
  },
]

const players: readonly Player[] = classes.flatMap(({ cat, level, haste: [least, most], names }) =>
  names.split(' ').map((name, index, all) => ({ id: 0, cat, level, name, haste: Math.round(least + ((most - least) * index) / (all.length - 1)) })),
).map((player, index) => ({ ...player, id: index + 1 }))

export const masters = players.filter(({ cat }) => cat !== '')
export const amateurs = players.filter(({ cat }) => cat === '')

/** The highest levels look longer than a whole base of games has time for. */
export const bots: readonly Person[] = [7, 8, 9, 10, 11, 12].map((level) => {
  const { nodes = Infinity, ...strength } = strengthOfLevel(level)
  return { id: level, name: lessonAiLevelRow.name, haste: 0, strength: { ...strength, movetime: undefined, nodes: Math.min(nodes, 1000 * level) } }
})
