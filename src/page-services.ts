import { createEndingProgress } from '@/services/practice/ending-progress'
import { createDeskApi } from './network/lessons/desk-api'
import { createLearnApi } from './network/lessons/learn-api'
import { createLessonApi } from './network/lessons/lesson-api'
import { createTeacherApi } from './network/lessons/teacher-api'
import { createLibraryService } from './network/library/library-service'
import { createClubService } from './network/members/club-service'
import { createCommentApi } from './network/talk/comment-api'
import { createEvaluationApi } from './network/talk/evaluation-api'
import { createForumApi } from './network/talk/forum-api'
import { createRewardApi } from './network/wallet/reward-api'
import { createWalletApi } from './network/wallet/wallet-api'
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
