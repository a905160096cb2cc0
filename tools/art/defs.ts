import { discDefs } from './disc'
import { inkDefs } from './ink'
import { plankDefs } from './plank'
import { woodDefs } from './wood'

/** The materials that every drawing can name by id. */
export const defs = woodDefs + discDefs + plankDefs + inkDefs
