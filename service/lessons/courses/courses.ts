/*
 * Gathers the single courses into the full list and into one series sold as a whole.
 */
import { basicMates } from './basic-mates'
import { cannonEndings } from './cannon-endings'
import { chariotEndings } from './chariot-endings'
import { elephantOpening } from './elephant-opening'
import { facingCannons } from './facing-cannons'
import { matesInDepth } from './mates-in-depth'
import { middleGame } from './middle-game'
import { screenHorses } from './screen-horses'
import type { CourseSource, SeriesSource } from './source'

/**
 * The order is the order of study in the series: three openings, one middle game, one endgame, as
 * its `about` tells buyers.
 */
const wholeGame = [screenHorses, facingCannons, elephantOpening, middleGame, chariotEndings]

export const courses: readonly CourseSource[] = [basicMates, matesInDepth, cannonEndings, ...wholeGame]

export const seriesList: readonly SeriesSource[] = [{
  id: 1,
  title: '从开局到残局：一盘棋的完整训练',
  short: '完整训练',
  about: '三门布局课、一门中局课、一门残局课，按一盘棋的顺序学下来。',
  price: 128,
  days: -1,
  courses: wholeGame,
}]
