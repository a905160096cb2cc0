import { createClubService } from '@/network/club-service'
import { createCommentApi } from '@/network/comment-api'
import { createDeskApi } from '@/network/desk-api'
import { createEvaluationApi } from '@/network/evaluation-api'
import { createForumApi } from '@/network/forum-api'
import { createLearnApi } from '@/network/learn-api'
import { createLessonApi } from '@/network/lesson-api'
import { createLibraryService } from '@/network/library-service'
import { createRewardApi } from '@/network/reward-api'
import { createTeacherApi } from '@/network/teacher-api'
import { createWalletApi } from '@/network/wallet-api'
import { createEndingProgress } from '@/services/practice/ending-progress'
import { api, sendMessage } from './wiring'

// What only pages ask for that open later: the first of them brings it, and the first screen needn't load it.
export const commentApi = createCommentApi(api)
export const evaluationApi = createEvaluationApi(api)
export const learnApi = createLearnApi(api)
export const lessonApi = createLessonApi(api)
export const teacherApi = createTeacherApi(api)
export const deskApi = createDeskApi(api)
export const rewardApi = createRewardApi(api)
export const walletApi = createWalletApi(api)
export const forumApi = createForumApi(api)
export const libraryService = createLibraryService({ sendMessage })
export const clubService = createClubService({ sendMessage })
export const endingProgress = createEndingProgress(api)
