import { markDefs } from './marks'
import { plankDefs } from './plank'
import { discDefs } from './disc'
import { sealDefs } from './seal'
import { woodDefs } from './wood'

/** The materials that every drawing can name by id. */
export const defs = woodDefs + discDefs + plankDefs + markDefs + sealDefs
