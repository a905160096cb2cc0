import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { connectionUiState } from '@/network/connection/connection-state'
import { untilTaken } from '@/utils/until-there'

const patienceMs = 1500

/**
 * Sends a change that does no harm twice until the service answers, and tells a user who has to wait. Without an answer
 * nobody knows whether it was made.
 */
export async function carryOut<T>(send: () => Promise<T>): Promise<T | null> {
  const stopWaiting = systemClock.after(connectionUiState.offline ? 0 : patienceMs, () => toast('网络不太好，恢复后自动完成', { ms: 2500 }))
  try {
    return await untilTaken(send)
  } finally {
    stopWaiting()
  }
}
