/*
 * Gathers what the folders of the service offer into one list, which `createService` goes through
 * in rounds, not entry by entry. The seeds have had their turn when the first `resume` is called;
 * all of these follow in list order, each inside `atomically`, and only then are the `operations`
 * collected and registered. The server begins to listen after that, so no request can meet a half
 * resumed service. The entries keep no state of their own: their callbacks get the `service` to
 * work on, which lets one process start several.
 */
import { cancellationOperations } from './accounts/cancellation-ops'
import { cancellationSteps } from './accounts/cancellations'
import { accountOperations } from './accounts/ops'
import { profileOperations } from './accounts/profile-ops'
import { accountSteps } from './accounts/schema'
import { seedAccounts } from './accounts/seed'
import { analysisOperations } from './analysis/ops'
import { appraisalOperations } from './appraisals/ops'
import { seedAppraisals } from './appraisals/seed'
import { chatOperations } from './chat/ops'
import { chatSteps } from './chat/schema'
import { seedChat, seedGroupTalk } from './chat/seed'
import { clubOperations } from './clubs/ops'
import { clubSteps } from './clubs/schema'
import { seedClubs } from './clubs/seed'
import { courseVoices } from './comments/course-voices'
import { commentOperations } from './comments/ops'
import { commentSteps } from './comments/schema'
import { seedComments } from './comments/seed'
import { commonOperations } from './common/ops'
import { commonSteps } from './common/schema'
import { computerOperations } from './computer/ops'
import type { Steps } from './core/store'
import { engineOperations } from './engine/ops'
import { engineSteps } from './engine/schema'
import { forumOperations } from './forum/ops'
import { forumSteps } from './forum/schema'
import { seedForum } from './forum/seed'
import { learnOperations } from './lessons/learn-ops'
import { lessonOperations } from './lessons/ops'
import { positionOperations } from './lessons/position-ops'
import { lessonSteps } from './lessons/schema'
import { courseSeeds } from './lessons/seed'
import { libraryOperations } from './library/ops'
import { librarySteps } from './library/schema'
import { seedReviewedGames } from './library/seed'
import { treeOperations } from './library/tree-ops'
import { matchingOperations } from './matching/ops'
import { blacklistSteps } from './members/blacklist'
import { blacklistOperations, seedBlacklist } from './members/blacklist-ops'
import { feedbackSteps } from './members/feedback'
import { feedbackOperations, seedFeedback } from './members/feedback-ops'
import { memberOperations } from './members/ops'
import { memberSteps } from './members/schema'
import { seedFollows, seedReports } from './members/seed'
import { photoOperations } from './ocr/ops'
import { photoSteps } from './ocr/schema'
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
import { resumeRooms } from './rooms/resume'
import { roomSteps } from './rooms/schema'
import type { Operations, Service } from './service'
import { shareOperations } from './share/ops'
import { courseOrderOperations } from './shop/ops'
import { deskOperations } from './teachers/ops'
import { teacherSteps } from './teachers/schema'
import { seedTeachers } from './teachers/seed'
import { teacherOperations } from './teachers/teacher-ops'
import { treeSteps } from './trees/schema'
import { tutorOperations } from './tutor/ops'
import { tutorSteps } from './tutor/schema'
import { commissionOperations } from './wallet/commission-ops'
import { copperOperations } from './wallet/copper-ops'
import { couponOperations } from './wallet/coupon-ops'
import { walletOperations } from './wallet/ops'
import { walletSteps } from './wallet/schema'
import { seedCoupons, seedTeam, seedWallet } from './wallet/seed'

/**
 * Only `operations` is required; some entries have neither tables nor seeds. It is called once for
 * each started service, so its handlers may hold on to what they take from `service`. The `web`
 * handlers of all entries end up in one object, where a path given twice keeps the later handler
 * and '/api' is set last, out of reach of any entry. `resume` is taken off its entry and called
 * without `this`, so it must work from its argument alone. Nobody waits for a promise from it:
 * what has to be done before the first request must be done when it returns.
 */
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
 * What the service can do, in the order in which its folders stand on each other: from the bottom up, so that seeds find what they
 * build on. A new capability is a folder with a place in that order (`tools/lint/plugin.mjs`) and a line here, and in `buildService`
 * its object when others call it. Its requests, answers and pushes are typed in `src/core/protocol/`, where `list-ends.ts` has what
 * an empty page answers.
 */
export const capabilities: readonly Capability[] = [
  { steps: commonSteps, operations: commonOperations },
  { steps: purseSteps, seeds: { purse: seedPurse }, operations: purseOperations },
  { operations: providerOperations },
  { steps: accountSteps, seeds: { accounts: seedAccounts }, operations: accountOperations },
  { operations: profileOperations },
  { steps: cancellationSteps, operations: cancellationOperations },
  { steps: orderSteps, seeds: { orders: seedOrders, balance: seedBalance }, operations: orderOperations },
  { resume: ({ cashier }) => cashier.resume(), operations: paymentOperations },
  { steps: engineSteps, operations: engineOperations },
  { steps: ratingSteps, seeds: { ratings: seedRatings, 'computer ratings': seedComputerRatings }, operations: ratingOperations },
  { steps: memberSteps, seeds: { follows: seedFollows, reports: seedReports }, operations: memberOperations },
  { steps: blacklistSteps, seeds: { blacklist: seedBlacklist }, operations: blacklistOperations },
  { steps: feedbackSteps, seeds: { feedback: seedFeedback }, operations: feedbackOperations },
  { steps: recordSteps, seeds: { records: seedRecords, 'game trees': ({ records }) => records.plantTrees() }, operations: recordOperations },
  { operations: collectionOperations },
  { steps: walletSteps, seeds: { wallet: seedWallet }, operations: walletOperations },
  { operations: copperOperations },
  { seeds: { team: seedTeam }, resume: ({ withdrawals }) => withdrawals.resume(), operations: commissionOperations },
  { seeds: { coupons: seedCoupons }, operations: couponOperations },
  { steps: tutorSteps, operations: tutorOperations },
  { operations: computerOperations },
  { steps: roomSteps, resume: resumeRooms, operations: roomOperations },
  { operations: matchingOperations },
  { steps: clubSteps, seeds: { clubs: seedClubs }, operations: clubOperations },
  { steps: librarySteps, seeds: { 'reviewed games': seedReviewedGames }, operations: libraryOperations },
  { steps: treeSteps, operations: treeOperations },
  { steps: practiceSteps, operations: practiceOperations },
  { steps: photoSteps, operations: photoOperations },
  { operations: analysisOperations },
  { seeds: { appraisals: seedAppraisals }, operations: appraisalOperations },
  { steps: lessonSteps, seeds: courseSeeds, operations: lessonOperations },
  { operations: learnOperations },
  { operations: positionOperations },
  { steps: chatSteps, seeds: { chat: seedChat, 'group talk': seedGroupTalk }, operations: chatOperations },
  { steps: commentSteps, seeds: { comments: seedComments, ...courseVoices }, operations: commentOperations },
  { steps: forumSteps, seeds: { forum: seedForum }, operations: forumOperations },
  { steps: rewardSteps, seeds: { 'sign-ins': seedSignIns }, operations: rewardOperations },
  { operations: courseOrderOperations },
  { steps: teacherSteps, seeds: { teachers: seedTeachers }, resume: ({ applications }) => applications.resume(), operations: deskOperations },
  { operations: teacherOperations },
  { operations: shareOperations },
]
