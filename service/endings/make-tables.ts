import type { Material } from './material'
import { TableFiles } from './table-files'
import { TableMaker } from './table-maker'
import { SolverThreads } from './threads'

export interface MakeOrder {
  folder: string
  material: Material
  threads: number
}

export async function makeTables({ folder, material, threads: count }: MakeOrder): Promise<void> {
  const threads = new SolverThreads(count)
  try {
    await new TableMaker(new TableFiles(folder), threads).make(material)
  } finally {
    threads.close()
  }
}
