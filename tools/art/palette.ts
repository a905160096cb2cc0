/** The colours that pictures are made of; where the app's style sheet has the same role, the value is the same. */
export const palette = {
  accent: '#A86F41',
  muted: '#999999',
  wood: '#996633',
  woodDeep: '#644227',
  woodInk: '#5A422B',
  woodPlate: '#2E1C10',
  woodPaper: '#FFEBD3',
  cream: '#FFF3DC',
  lineIcon: '#4A4A4A',
  barIcon: '#333333',

  board: '#DDAF76',
  boardLine: '#5A422B',
  frame: '#8A5A2C',
  faceLight: '#F9EACB',
  faceDark: '#E9CB98',
  wall: '#8A5A2C',
  inkRed: '#A61F18',
  inkBlack: '#2A1D14',
  lacquerWall: '#5A0F0B',

  stampWin: '#B3261E',
  stampLoss: '#4A4036',
  stampDraw: '#2F7D6B',
  gold: '#E6A817',
  bronze: '#C0824A',

  danger: '#E52323',
  wechat: '#07C160',
  qq: '#12B7F5',
}
