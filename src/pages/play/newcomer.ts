import { dataOf } from '@/network/api/api-reply'
import { matchService } from '@/page-services'

export const newcomerQuestion = '测评前需先完成 AI 博弈考核局，是否前往？'
/** Where he does. */
export const newcomerPath = '/pages/play/ai-guanka'

/** A newcomer plays the computer before he is rated against people. */
export async function isNewcomer(): Promise<boolean> {
  const { isAiTest } = dataOf(await matchService.getCreditScoreSetting())
  return ['1', 'true'].includes(String(isAiTest))
}
