/*
 * Sets up the table behind BoardPhotos; its primary key admits no name twice.
 */
import type { Steps } from '../core/store'

export const photoSteps: Steps = {
  'ocr 1': 'create table board_photo (name text primary key, at integer not null, doc text not null)',
}
