import { localFailureErrno } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { formatPosition, type Position } from '@/rules/position'
import { startPositionFault } from '@/rules/start-position'

/** Why a position can't be practised, one that the table of endings doesn't hold too; "" when nobody knows, null when it can. */
export async function endingFault(api: Pick<ApiClient, 'callApiAsUser'>, position: Position): Promise<string | null> {
  const fault = startPositionFault(position)
  if (fault !== null) return fault
  try {
    const reply = await api.callApiAsUser('chess', 'iscjk', { fen: formatPosition(position) })
    if (reply.errno === localFailureErrno) return reply.message
    return succeeded(reply) && reply.data ? null : '残局库未收录该局面'
  } catch {
    return ''
  }
}
