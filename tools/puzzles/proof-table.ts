const bucketSize = 4
const bucketCount = 1 << 17
const size = bucketSize * bucketCount
const ageStep = 1 << 20

/** Proof and disproof numbers already found, by position and moves left. They stay true from search to search. */
export class ProofTable {
  proof = 0
  disproof = 0
  private age = 0
  private readonly keys = new Int32Array(2 * size)
  private readonly limits = new Uint8Array(size)
  private readonly proofs = new Int32Array(size)
  private readonly disproofs = new Int32Array(size)
  /** Age and size of the search below; the smallest makes room. */
  private readonly worths = new Uint32Array(size)

  startSearch(): void {
    if (++this.age < 4096) return
    this.age = 1
    this.worths.fill(0)
  }

  /** A win stands for more moves as well, a refuted attack for fewer. */
  find(key: Int32Array, movesLeft: number): boolean {
    const { keys, limits, proofs, disproofs } = this
    const first = (key[0] & (bucketCount - 1)) * bucketSize
    let found = false
    for (let slot = first; slot < first + bucketSize; slot++) {
      if (keys[2 * slot] !== key[0] || keys[2 * slot + 1] !== key[1]) continue
      const limit = limits[slot]
      if (limit === movesLeft || (limit < movesLeft ? proofs[slot] === 0 : disproofs[slot] === 0)) {
        this.proof = proofs[slot]
        this.disproof = disproofs[slot]
        if (this.proof === 0 || this.disproof === 0) return true
        found = true
      }
    }
    return found
  }

  store(key: Int32Array, movesLeft: number, proof: number, disproof: number, work: number): void {
    const { keys, limits, worths } = this
    const first = (key[0] & (bucketCount - 1)) * bucketSize
    let best = first
    for (let slot = first; slot < first + bucketSize; slot++) {
      if (keys[2 * slot] === key[0] && keys[2 * slot + 1] === key[1] && limits[slot] === movesLeft) {
        best = slot
        break
      }
      if (worths[slot] < worths[best]) best = slot
    }
    keys[2 * best] = key[0]
    keys[2 * best + 1] = key[1]
    limits[best] = movesLeft
    this.proofs[best] = proof
    this.disproofs[best] = disproof
    worths[best] = this.age * ageStep + Math.min(work, ageStep - 1)
  }
}
