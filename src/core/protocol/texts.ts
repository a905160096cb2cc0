/** Texts that the service keeps, as HTML. */

export const agreements = ['userAgent', 'privacy', 'appPermission', 'infoCollect', 'thirdInfoCollect', 'vipAgreement', 'vskoVipAgreement'] as const
export type Agreement = (typeof agreements)[number]

export const textNames = [...agreements, 'ioscreditrule', 'ai_analyse', 'analyse'] as const
export type TextName = (typeof textNames)[number]

/** What the rules of play, or of a score, say. */
export const ruleNames = ['rule', 'strength', 'integral', 'winscore'] as const
export type RuleName = (typeof ruleNames)[number]
