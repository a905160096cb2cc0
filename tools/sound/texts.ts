// The speech program reads Chinese characters wrongly, so everything is written in pinyin with numbers for the tones.
// 车 is read ju1 in this game, 着 zhao1.

export const tips: Record<string, string> = {
  gameChecked: 'jiang1 jun1', // 将军
  gameCheckmate: 'jue2 sha1', // 绝杀
  gameEat: 'chi1', // 吃
  gameError: 'zou3 fa3 wu2 xiao4', // 走法无效
  gameLose: 'nin2 shu1 le5', // 您输了
  gameStalemate: 'kun4 bi4', // 困毙
  gameWin: 'nin2 ying2 le5', // 您赢了
}

/** The last ten seconds of a clock. */
export const counts = ['yi1', 'er4', 'san1', 'si4', 'wu3', 'liu4', 'qi1', 'ba1', 'jiu3', 'shi2']

/** The quick phrases of the room chat, by the names that the app gives them. */
export const phrases: Record<string, string> = {
  gexia: 'ge2 xia4, shen2 su4 xie1 ba5!', // 阁下，神速些吧！
  shaodeng: 'shao1 deng3 pian4 ke4, rong2 wo3 zai4 si1 liang5 si1 liang5!', // 稍等片刻，容我再思量思量！
  qifeng: 'qi2 feng2 dui4 shou3, jiang4 yu4 liang2 cai2, tong4 kuai4, tong4 kuai4!', // 棋逢对手，将遇良才，痛快，痛快！
  shengbai: 'sheng4 bai4 nai3 bing1 jia1 chang2 shi4, zai4 yu3 wo3 dui4 yi4 yi4 ju2?', // 胜败乃兵家常事，再与我对弈一局？
  dayi: 'ya1! da4 yi4 shi1 jing1 zhou1!', // 呀！大意失荆州！
  yizhao: 'yi4 zhao1 bu2 shen4, man3 pan2 jie1 shu1!', // 一着不慎，满盘皆输！
  ningshi: 'ning4 shi1 yi4 zi3, bu4 shi1 yi4 xian1!', // 宁失一子，不失一先！
  dangju: 'dang1 ju2 zhe3 mi2, pang2 guan1 zhe3 qing1!', // 当局者迷，旁观者清！
  guanqi: 'guan1 qi2 bu4 yu3 zhen1 jun1 zi3, luo4 zi3 wu2 hui3 da4 zhang4 fu1!', // 观棋不语真君子，落子无悔大丈夫！
  hejie: 'he2 jie4 san1 fen1 kuo4, zhi4 mou2 wan4 zhang4 shen1!', // 河界三分阔，智谋万丈深！
  dezi: 'de2 zi3 de2 xian1 fang1 wei2 sheng4, de2 zi3 shi1 xian1 que4 shi4 shu1!', // 得子得先方为胜，得子失先却是输！
  busi: 'bu4 si1 er2 ying4 zhe3, wu2 mou2 zhi1 ren2, sui2 shou3 er2 xia4 zhe3, qu3 bai4 zhi1 dao4!', // 不思而应者，无谋之人，随手而下者，取败之道！
  xiaozu: 'ha1 ha1, xiao3 zu2 guo4 he2 ding3 da4 ju1!', // 哈哈，小卒过河顶大车！
  danche: 'dan1 ju1 nan2 po4 shi4 xiang4 quan2 a5!', // 单车难破士象全啊！
  guapao: 'ni3 zhe4 shi4, dan1 ju1 gua3 pao4 xia1 hu2 nao4!', // 你这是，单车寡炮瞎胡闹！
  weiqi: 'ni3 zhe4 shi4, wei2 qi2 pan2 li3 bai3 xiang4 qi2, bu2 dui4 lu4 shu4 ya5!', // 你这是，围棋盘里摆象棋，不对路数呀！
  linsha: 'lin2 sha1 wu4 ji2, wen3 zhong1 qu3 sheng4!', // 临杀勿急，稳中取胜！
  laojiang: 'lao3 jiang4 chu1 ma3, yi2 ge4 ding3 lia3!', // 老将出马，一个顶俩！
  sizi: 'si3 zi3 wu4 ji2 chi1!', // 死子勿急吃！
  yingqi: 'ying2 qi2 bu2 nao4 shi4!', // 赢棋不闹事！
  queshi: 'ha1 ha1, que1 shi4 pa4 shuang1 ju1!', // 哈哈，缺士怕双车！
  yiche: 'ha1 ha1, yi4 ju1 shi2 zi3 han2!', // 哈哈，一车十子寒！
  chepa: 'ju1 pa4 di1 tou2 jiang4 pa4 gao1!', // 车怕低头将怕高！
  matui: 'ma3 tui4 wo1 xin1, bu4 si3 ye3 hun1!', // 马退窝心，不死也昏！
  matiao: 'ma3 tiao4 bian1, yi4 bei4 jian1!', // 马跳边，易被歼！
  maru: 'ma3 ru4 gong1, duo1 zao1 xiong1!', // 马入宫，多遭凶！
  baishang: 'bai3 shang4 yang2 jiao3 shi4, bu2 pa4 ma3 lai2 jiang1!', // 摆上羊角士，不怕马来将！
  datang: 'xiao3 zu2 zuo4 da4 tang2, jiang4 shuai4 huo2 bu4 chang2!', // 小卒坐大堂，将帅活不长！
  kaiju: 'kai1 ju2 pao4 sheng4 ma3, can2 ju2 ma3 sheng4 pao4!', // 开局炮胜马，残局马胜炮！
  zhicuo: 'zhi1 cuo4 shi4, zi4 zhao3 shi4!', // 支错士，自找事！
  youpao: 'you3 pao4 xu1 liu2 ta1 jia1 shi4!', // 有炮须留他家士！
  sanzi: 'san1 zi3 gui1 bian1 yi4 pan2 qi2!', // 三子归边一盘棋！
  paodeshi: 'pao4 de2 shi4 shi2 bing1 huan4 xiang4, ma3 de2 shi4 shi2 zu2 huan4 shi4!', // 炮得势时兵换象，马得势时卒换士！
  fangche: 'fang2 ju1 gong1 yi2 bu3 hua1 shi4, fang2 pao4 gong1 yi2 bu3 shun4 shi4, fang2 ma3 gong1 yi2 bu3 yang2 jiao3 shi4!', // 防车攻宜补花士，防炮攻宜补顺士，防马攻宜补羊角士！
  message01: 'hong2 qi2 sheng4!', // 红棋胜！
  message02: 'hei1 qi2 sheng4!', // 黑棋胜！
  message03: 'he2 qi2!', // 和棋！
}
