/** The error numbers that app and service agree on. */
export const errnoOk = 0
export const errnoListEnd = 1
export const errnoRecordListEnd = 2003
export const errnoTeacherListEnd = -1
export const errnoTeacherLessonsEnd = -2
export const errnoCopperClosed = -2
export const errnoSignInListEnd = 90000
export const errnoPermanentOnly = -3
export const errnoOfferChanged = -10
export const errnoAlreadyOwned = -1002
export const errnoBindMobileFirst = -1003
export const errnoBalanceShort = 99
/** A store's receipt that brings nothing, now or later: not genuine, used for another order, or for another product. */
export const errnoReceiptFalse = 3
export const errnoReceiptUsed = 8
export const errnoReceiptOther = 9
export const errnoIdentityOwned = 30
export const errnoAlreadySigned = 10002
export const errnoNoWechat = -10000
/** The same, with a sentence that the app shows. */
export const errnoNoWechatBecause = -10001
export const switchServerErrno = 70000

export const sessionLostErrno = 50001
export const errnoLoginGone = 50002
export const errnoAlreadyInRoom = 51001
export const errnoForcedRecover = 51002
/** The room no longer exists; the user is in none. */
export const errnoRoomGone = 51003
export const errnoNotInRoom = 51004
export const roomGoneErrnos: readonly number[] = [errnoRoomGone, errnoNotInRoom]
export const errnoInviteState = 51005
export const errnoCollectLimit = 52001
export const errnoRefused = 40000
export const errnoBadRequest = 40001
export const errnoBadSign = 40002
/** Too many requests at once: the same one may succeed later. */
export const errnoBusy = 42900
export const errnoNoRight = 40300
export const errnoNotFound = 40400
export const errnoFailed = 50000
export const errnoNotBuilt = 50100

/** Made by the app itself when an answer can't be read; no socket route sends it. */
export const localFailureErrno = -1
