/** The name is also that of the voice file. */
interface QuickPhrase {
  /**
   * `playQuickVoice` trims the requested name and looks for an exact match here, then builds the
   * path from this entry: 'dayi' with the woman's voice plays `message_woman/dayi.mp3`. A name
   * that matches no entry gives null and creates no clip. Names have to stay unique, because the
   * search stops at the first match, and renaming one means renaming its file in both voice
   * folders.
   */
  name: string
  /**
   * The player reads only the name, so a change to this wording does not change what is heard.
   */
  text: string
}

/** What can be said in a room with one tap. The last three are the calls of spectators. */
export const roomQuickPhrases: readonly QuickPhrase[] = [
  { name: 'gexia', text: '阁下，神速些吧！' },
  { name: 'shaodeng', text: '稍等片刻，容我再思量思量！' },
  { name: 'qifeng', text: '棋逢对手，将遇良才，痛快，痛快！' },
  { name: 'shengbai', text: '胜败乃兵家常事，再与我对弈一局？' },
  { name: 'dayi', text: '呀！大意失荆州！' },
  { name: 'yizhao', text: '一着不慎，满盘皆输！' },
  { name: 'ningshi', text: '宁失一子，不失一先！' },
  { name: 'dangju', text: '当局者迷，旁观者清！' },
  { name: 'guanqi', text: '观棋不语真君子，落子无悔大丈夫！' },
  { name: 'hejie', text: '河界三分阔，智谋万丈深！' },
  { name: 'dezi', text: '得子得先方为胜，得子失先却是输！' },
  { name: 'busi', text: '不思而应者，无谋之人，随手而下者，取败之道！' },
  { name: 'xiaozu', text: '哈哈，小卒过河顶大车！' },
  { name: 'danche', text: '单车难破士象全啊！' },
  { name: 'guapao', text: '你这是，单车寡炮瞎胡闹！' },
  { name: 'weiqi', text: '你这是，围棋盘里摆象棋，不对路数呀！' },
  { name: 'linsha', text: '临杀勿急，稳中取胜！' },
  { name: 'laojiang', text: '老将出马，一个顶俩！' },
  { name: 'sizi', text: '死子勿急吃！' },
  { name: 'yingqi', text: '赢棋不闹事！' },
  { name: 'queshi', text: '哈哈，缺士怕双车！' },
  { name: 'yiche', text: '哈哈，一车十子寒！' },
  { name: 'chepa', text: '车怕低头将怕高！' },
  { name: 'matui', text: '马退窝心，不死也昏！' },
  { name: 'matiao', text: '马跳边，易被歼！' },
  { name: 'maru', text: '马入宫，多遭凶！' },
  { name: 'baishang', text: '摆上羊角士，不怕马来将！' },
  { name: 'datang', text: '小卒坐大堂，将帅活不长！' },
  { name: 'kaiju', text: '开局炮胜马，残局马胜炮！' },
  { name: 'zhicuo', text: '支错士，自找事！' },
  { name: 'youpao', text: '有炮须留他家士！' },
  { name: 'sanzi', text: '三子归边一盘棋！' },
  { name: 'paodeshi', text: '炮得势时兵换象，马得势时卒换士！' },
  { name: 'fangche', text: '防车攻宜补花士，防炮攻宜补顺士，防马攻宜补羊角士！' },
  { name: 'message01', text: '红棋胜！' },
  { name: 'message02', text: '黑棋胜！' },
  { name: 'message03', text: '和棋！' },
]
