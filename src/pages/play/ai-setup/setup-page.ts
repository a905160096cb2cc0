/*
 * Joins the level and position members into the one page type that the position mixin is written
 * against.
 */
import type { SetupLevel } from './level-mixin'
import type { SetupPosition } from './position-mixin'

export interface SetupPage extends SetupLevel, SetupPosition {}
