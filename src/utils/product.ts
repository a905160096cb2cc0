export { appDisplayName, brandSlogan, homeRoute } from '@/core/product'

export const aiMemberProductName = 'Zanqo象棋AI会员'
export const vipProductName = 'Zanqo象棋VIP'
export const vipShortName = 'ZanqoVIP'
export const vipCompactName = 'VIP'
export const brandWelcome = '欢迎来到Zanqo象棋'

/** The tenant of the service that the app belongs to unless the configuration names another. */
export const defaultTenant = 23

/** Set by the build where the app is published. */
export const defaultIcpRecord: string = import.meta.env.VITE_ICP_RECORD ?? ''
export const icpRecordByDomain: Readonly<Record<string, string>> = {}
/** Where people reach somebody who helps; "" is not told. */
export const supportPhone: string = import.meta.env.VITE_SUPPORT_PHONE ?? ''
export const supportWechat: string = import.meta.env.VITE_SUPPORT_WECHAT ?? ''
export const appStoreId: string = import.meta.env.VITE_APP_STORE_ID ?? ''
export const appPackageId: string = import.meta.env.VITE_APP_PACKAGE_ID ?? ''
