export const appDisplayName = 'Zanqo象棋'
export const brandSlogan = '下棋、练棋、学棋'
export const homeRoute = '/pages/tabs/play'
