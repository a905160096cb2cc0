import { accountOperations } from './accounts/ops'
import { cancellationOperations } from './accounts/cancellation-ops'
import { cancellationSteps } from './accounts/cancellations'
import { profileOperations } from './accounts/profile-ops'
import { accountSteps } from './accounts/schema'
import { seedAccounts } from './accounts/seed'
import { chatOperations } from './chat/ops'
import { chatSteps } from './chat/schema'
import { seedChat, seedGroupTalk } from './chat/seed'
import { clubOperations } from './clubs/ops'
import { clubSteps } from './clubs/schema'
import { seedClubs } from './clubs/seed'
import { appraisalOperations } from './appraisals/ops'
import { commentOperations } from './comments/ops'
import { courseVoices } from './comments/course-voices'
import { commentSteps } from './comments/schema'
import { seedAppraisals, seedComments } from './comments/seed'
import { commonOperations } from './common/ops'
import { commonSteps } from './common/schema'
import type { Steps } from './core/store'
import { analysisOperations } from './analysis/ops'
import { computerOperations } from './computer/ops'
import { engineOperations } from './engine/ops'
import { engineSteps } from './engine/schema'
import { blacklistSteps } from './members/blacklist'
import { blacklistOperations, seedBlacklist } from './members/blacklist-ops'
import { learnOperations } from './lessons/learn-ops'
import { lessonOperations } from './lessons/ops'
import { lessonSteps } from './lessons/schema'
import { courseSeeds } from './lessons/seed'
import { positionOperations } from './lessons/position-ops'
import { teacherOperations } from './teachers/teacher-ops'
import { forumOperations } from './forum/ops'
import { forumSteps } from './forum/schema'
import { seedForum } from './forum/seed'
import { libraryOperations } from './library/ops'
import { librarySteps } from './library/schema'
import { matchingOperations } from './matching/ops'
import { feedbackSteps } from './members/feedback'
import { feedbackOperations, seedFeedback } from './members/feedback-ops'
import { memberOperations } from './members/ops'
import { memberSteps } from './members/schema'
import { seedFollows, seedReports } from './members/seed'
import { photoOperations } from './ocr/ops'
import { photoSteps } from './ocr/schema'
import { courseOrderOperations } from './shop/ops'
import { orderOperations } from './orders/ops'
import { paymentOperations } from './orders/payment-ops'
import { orderSteps } from './orders/schema'
import { seedBalance, seedOrders } from './orders/seed'
import { practiceOperations } from './practice/ops'
import { practiceSteps } from './practice/schema'
import { providerOperations } from './providers/ops'
import { purseOperations } from './purse/ops'
import { purseSteps } from './purse/schema'
import { seedPurse } from './purse/seed'
import { ratingOperations } from './ratings/ops'
import { ratingSteps } from './ratings/schema'
import { seedComputerRatings, seedRatings } from './ratings/seed'
import { collectionOperations } from './records/collection-ops'
import { recordOperations } from './records/ops'
import { recordSteps } from './records/schema'
import { seedRecords } from './records/seed'
import { rewardOperations } from './rewards/ops'
import { rewardSteps } from './rewards/schema'
import { seedSignIns } from './rewards/seed'
import { roomOperations } from './rooms/ops'
import { roomSteps } from './rooms/schema'
import { resumeRooms } from './rooms/resume'
import type { Operations, Service } from './service'
import { shareOperations } from './share/ops'
import { deskOperations } from './teachers/ops'
import { teacherSteps } from './teachers/schema'
import { seedTeachers } from './teachers/seed'
import { treeOperations } from './library/tree-ops'
import { treeSteps } from './trees/schema'
import { tutorOperations } from './tutor/ops'
import { tutorSteps } from './tutor/schema'
import { seedReviewedGames } from './library/seed'
import { commissionOperations } from './wallet/commission-ops'
import { copperOperations } from './wallet/copper-ops'
import { couponOperations } from './wallet/coupon-ops'
import { walletOperations } from './wallet/ops'
import { walletSteps } from './wallet/schema'
import { seedCoupons, seedTeam, seedWallet } from './wallet/seed'

export interface Capability {
  /** Its tables (schema.ts). */
  steps?: Steps
  /** What a demo database holds (seed.ts), by a name that stays: each runs once, also in a database that is in use already. */
  seeds?: Readonly<Record<string, (service: Service) => void>>
  /** Goes on where the service was stopped. */
  resume?(service: Service): void
  /** What it answers (ops.ts). */
  operations(service: Service): Operations
}

/**
 * A new capability is a folder and a line here, and in `buildService` its object when others call it. Its requests, answers
 * and pushes are typed in `src/core/protocol/`, where `list-ends.ts` has what an empty page answers. Seeds run in this order.
 */
export const capabilities: readonly Capability[] = [
  { steps: accountSteps, seeds: { accounts: seedAccounts }, operations: accountOperations },
  { operations: providerOperations },
  { operations: profileOperations },
  { steps: cancellationSteps, operations: cancellationOperations },
  { steps: blacklistSteps, seeds: { blacklist: seedBlacklist }, operations: blacklistOperations },
  { steps: purseSteps, seeds: { purse: seedPurse }, operations: purseOperations },
  { steps: commonSteps, operations: commonOperations },
  { steps: orderSteps, seeds: { orders: seedOrders, balance: seedBalance }, operations: orderOperations },
  { resume: ({ cashier }) => cashier.resume(), operations: paymentOperations },
  { steps: memberSteps, seeds: { follows: seedFollows, reports: seedReports }, operations: memberOperations },
  { steps: feedbackSteps, seeds: { feedback: seedFeedback }, operations: feedbackOperations },
  { steps: recordSteps, seeds: { records: seedRecords }, operations: recordOperations },
  { operations: collectionOperations },
  { steps: treeSteps, seeds: { 'game trees': ({ records }) => records.plantTrees() }, operations: treeOperations },
  { steps: tutorSteps, seeds: { 'reviewed games': seedReviewedGames }, operations: tutorOperations },
  { steps: librarySteps, operations: libraryOperations },
  { steps: engineSteps, operations: engineOperations },
  { operations: computerOperations },
  { operations: analysisOperations },
  { steps: photoSteps, operations: photoOperations },
  { steps: ratingSteps, seeds: { ratings: seedRatings, 'computer ratings': seedComputerRatings }, operations: ratingOperations },
  { steps: practiceSteps, operations: practiceOperations },
  { steps: walletSteps, seeds: { wallet: seedWallet }, operations: walletOperations },
  { operations: copperOperations },
  { seeds: { team: seedTeam }, resume: ({ withdrawals }) => withdrawals.resume(), operations: commissionOperations },
  { seeds: { coupons: seedCoupons }, operations: couponOperations },
  { steps: chatSteps, seeds: { chat: seedChat }, operations: chatOperations },
  { steps: clubSteps, seeds: { clubs: seedClubs }, operations: clubOperations },
  { steps: commentSteps, seeds: { comments: seedComments }, operations: commentOperations },
  { steps: forumSteps, seeds: { forum: seedForum }, operations: forumOperations },
  { steps: lessonSteps, seeds: { ...courseSeeds, 'group talk': seedGroupTalk }, operations: lessonOperations },
  { operations: courseOrderOperations },
  { operations: learnOperations },
  { operations: teacherOperations },
  { operations: positionOperations },
  { steps: rewardSteps, seeds: { 'sign-ins': seedSignIns }, operations: rewardOperations },
  { steps: teacherSteps, seeds: { teachers: seedTeachers }, resume: ({ applications }) => applications.resume(), operations: deskOperations },
  { seeds: { appraisals: seedAppraisals, ...courseVoices }, operations: appraisalOperations },
  { operations: shareOperations },
  { steps: roomSteps, resume: resumeRooms, operations: roomOperations },
  { operations: matchingOperations },
]
