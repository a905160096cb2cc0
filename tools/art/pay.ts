import { palette } from './palette'
import { folder } from './picture'

/** An old coin with its square hole. */
const coin = `
  <path fill-rule="evenodd" transform="translate(0 3.5)" d="M36 3a31 31 0 1 1 0 62a31 31 0 1 1 0-62zM26 24V44H46V24z" fill="#A86A0C"/>
  <path fill-rule="evenodd" d="M36 3a31 31 0 1 1 0 62a31 31 0 1 1 0-62zM26 24V44H46V24z" fill="${palette.gold}"/>
  <circle cx="36" cy="34" r="25.5" fill="none" stroke="#FFE08A" stroke-width="3.5"/>
  <path d="M25 23H47V45H25z" fill="none" stroke="#FFE08A" stroke-width="3"/>
  <path d="M10 26A27.5 27.5 0 0 1 28 8" fill="none" stroke="#FFF6D2" stroke-width="4" stroke-linecap="round"/>`

export const pay = folder('pay', {}, [{ name: 'coin', width: 72, height: 72, svg: coin }])
