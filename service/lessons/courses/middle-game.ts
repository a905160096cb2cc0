/*
 * Holds one course as plain data, in two chapters with four sections altogether. Each `line` is
 * move text with notes in braces and variations in round brackets, which section-line.ts reads
 * from the section's `position`, so a change of position has to keep every move playable. The
 * words 绝杀 and 困毙 are checked by the tests: a move's note may have them only where the board bears
 * them out.
 */
import type { CourseSource } from './source'
import { su } from './teachers'

/**
 * `corner: [0, 2]` cuts files 0 to 2 and rows 2 to 5 out of the cover's position, which shows the
 * horses and the pawn of `nNp` and, two rows lower, the chariot and pawn of `r1P`. Task 9701
 * begins where section 2704 does; having no `mateInOne`, it must offer no mate on the first move.
 */
export const middleGame: CourseSource = {
  id: 27,
  title: '中局战术：一步两用',
  teacher: su,
  cover: { word: '战术', position: '4kabr1/4a4/4b1n2/nNp1p1p1p/9/r1P3P2/1c2P2cP/BCN1C4/4A4/3RKAB1R b', corner: [0, 2] },
  about: [
    '中局得子靠的不是运气，而是“一步棋做两件事”：将军的同时捉子，捉子的同时要杀。',
    '例局都取自完整的对局，先自己找一找，再看讲解。',
  ],
  category: '象棋中局',
  family: '战术组合',
  difficulty: '中级',
  strength: '六级至业余一段',
  plans: [{ name: '永久', price: 49, days: -1 }],
  usual: 69,
  forMembers: true,
  chapters: [{
    title: '第一章 得子的战术',
    sections: [{
      id: 2701,
      title: '将军抽车',
      kind: 'video',
      free: true,
      position: 'r1bakab1r/4n4/4Nn1c1/P5pCp/1cp1p4/6P2/4P3P/1C7/9/R1BAKABNR w',
      verdict: '红胜',
      line: `{双方子力相当，红马却深入敌阵。看看它能跳到哪些点，每个点同时攻击谁？}
        马五进七 {跳到卧槽位：将着黑将，又瞄着角落里的黑车。一步两用！}
        马6退4 {黑方必须先解将。垫马挡住了马腿，可是车就没人管了。}
        马七进九 {红马吃掉底车。将军永远要先应付，所以将军时捉到的子跑不掉。}`,
    }, {
      id: 2702,
      title: '捉车带要杀',
      kind: 'video',
      position: '4kabr1/4a4/4b1n2/n1p1p1p1p/3N5/r1P3P2/1c2P2cP/BCN1C4/4A4/3RKAB1R w',
      verdict: '红胜',
      line: `{红马挡在六路红车的前面。马一跳开，车就能发挥作用。问题是：跳到哪里最厉害？}
        马六进八 {马跳开，捉住边线的黑车；同时六路打通，暗伏卧槽杀棋。}
        炮8退5 {黑方看出了杀棋，急忙退炮防守。}
        (车1平2 {如果只顾逃车，} 马八进七 {马到卧槽将军，红车封住六路，黑将无路可走，绝杀。})
        马八退九 {防住了杀棋，就丢了车。两个威胁，一步棋只能解一个。}`,
    }, {
      id: 2703,
      title: '捉死车',
      kind: 'video',
      position: 'rc2kab1r/2R1a4/1C1cb1n2/p3p3p/6p2/9/4P1P1P/4C3N/4A4/2B1KAB1R w',
      verdict: '红胜',
      line: `{黑车还在角落里，旁边被自己的炮堵着。车虽然最强，没有路也是一个死子。}
        炮五平九 {炮平到边线，隔着边卒瞄住黑车。黑车横走不了，竖走还在同一条线上。}
        车1进2 {黑车上两步，顺便捉红方的八路炮。}
        炮八平五 {好次序：被捉的炮先打掉中象，还带着将军。}
        象7进5 {黑方只能飞象吃炮。}
        炮九进五 {再回头打掉黑车。红方用一个炮换来车和象，胜势。}`,
    }],
  }, {
    title: '第二章 进攻的帮手',
    sections: [{
      id: 2704,
      title: '读一读：老帅也能助攻',
      kind: 'text',
      position: '4ka3/9/4b3r/p6Rp/2r1c4/9/4P3P/3Rn4/4A4/3K1A3 w',
      verdict: '红胜',
      line: `{将和帅不能在没有遮挡的直线上见面。这条规则让老帅成了一个“远程”的进攻子：它在哪一路露头，哪一路就归它管。图中红帅在六路，红车也在六路。}
        车六进七 {红车沉底将军。黑将能吃它吗？不能：吃了车，就和六路的红帅照面了。}
        将5进1 {黑将只好上一步。}
        车二进二 {另一个车升上来，在横线上将军。六路归红帅，底线归沉底的车，前面又站着自己的象：绝杀。进攻前先问问老帅站得对不对。}`,
      tasks: [{ id: 9701, title: '红先，两步杀：请老帅帮忙', position: '4ka3/9/4b3r/p6Rp/2r1c4/9/4P3P/3Rn4/4A4/3K1A3 w' }],
    }],
  }],
}
