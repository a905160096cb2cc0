import type { AnalysisRequest } from '@/core/protocol/engine'
import { newAnalysisRequestId } from '@/rules/analysis/instance-id'

/** Knows which request is waited for, and which answers come too late. */
export class AnalysisRequestTracker {
  /** Replies that name another one belong to another session, or to the tree that was here before. */
  instanceId = newAnalysisRequestId()
  inflight: AnalysisRequest | null = null
  private seq = 0
  private readonly lastSeqs = new Map<number, number>()

  resetForInit(): void {
    this.instanceId = newAnalysisRequestId()
    this.inflight = null
    this.lastSeqs.clear()
  }

  nextSeq(): number {
    return ++this.seq
  }

  begin(request: AnalysisRequest): void {
    this.inflight = request
    this.lastSeqs.set(request.currentId, this.seq)
  }

  /** The node has been asked about again since. */
  isOutdated(nodeId: number, seq: number | null): boolean {
    return seq !== null && seq < (this.lastSeqs.get(nodeId) ?? 0)
  }
}
