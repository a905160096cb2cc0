/**
 * Constants for the app's display name, slogan and home route.
 */
export const appDisplayName = 'Zanqo象棋'
export const brandSlogan = '一站式专业象棋平台'
export const homeRoute = '/pages/tabs/play'
