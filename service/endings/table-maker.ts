/*
 * Makes missing tables from the smallest material up, since solving one reads the codes of those
 * that a capture leads to. `makeOne` goes down by recursion and stops at files that are there, and
 * `below` then gathers the loaded tables for the solver, by the kind of piece taken from each
 * side.
 */
import { buildArmy, type Army } from './army'
import { kindLetters } from './reach'
import { materialOf, materialsBelow, type Material } from './material'
import { solve, type Run } from './solve'
import type { Below, SmallerTable } from './solver'
import type { TableFiles } from './table-files'

/** Makes the tables that aren't there yet. */
export class TableMaker {
  private readonly files: TableFiles
  private readonly run: Run
  private readonly armies = new Map<string, Army>()

  constructor(files: TableFiles, run: Run) {
    this.files = files
    this.run = run
  }

  /** All that a move in this material can lead to is there then, too. */
  async make(material: Material): Promise<void> {
    // `makeOne` returns at once for a table that is there, without looking below it, so the
    // smaller ones are asked for here as well.
    for (const one of [...materialsBelow(material), material]) await this.makeOne(one)
  }

  private async makeOne(material: Material): Promise<void> {
    if (this.files.has(material)) return
    for (const smaller of materialsBelow(material)) await this.makeOne(smaller)
    const [first, second] = material
    const below: [Below, Below] = [
      this.below(first, (left) => this.smaller(left, second)),
      this.below(second, (left) => this.smaller(first, left)),
    ]
    this.files.save(material, await solve([this.army(first), this.army(second)], below, this.run))
  }

  army(letters: string): Army {
    const army = this.armies.get(letters) ?? buildArmy(letters)
    this.armies.set(letters, army)
    return army
  }

  private below(letters: string, find: (left: string) => SmallerTable): Below {
    // The places follow `kindLetters`, with null for a kind the army lacks. `replace` takes out
    // one letter, so 'AA' leaves 'A'.
    return [...kindLetters].map((letter) => (letters.includes(letter) ? find(letters.replace(letter, '')) : null))
  }

  private smaller(one: string, other: string): SmallerTable {
    const material = materialOf(one, other)
    const [first, second] = material
    return { table: { first: this.army(first), second: this.army(second), codes: this.files.load(material) }, turned: first !== one }
  }
}
