/*
 * Loads the text of an agreement as HTML ready to show on a phone: an empty text becomes a
 * placeholder, and the pixel font sizes of the rest are turned into rem.
 */
import { succeeded } from '@/core/protocol/result'
import type { Agreement } from '@/core/protocol/texts'
import type { ApiClient } from '@/network/api/api-client'
import { appDisplayName } from '@/utils/product'
import { api } from '@/wiring'

export const agreementTitles: Readonly<Record<Agreement, string>> = {
  userAgent: '用户协议',
  privacy: '隐私协议',
  appPermission: `${appDisplayName}权限申请与使用情况`,
  infoCollect: '个人信息收集清单',
  thirdInfoCollect: '第三方信息共享清单',
  vipAgreement: 'VIP购买协议',
  vskoVipAgreement: 'VIP购买协议',
}

export const noText = '<p style="text-align: center; color: #999">暂无内容</p>'

/** null: it couldn't be loaded. */
export async function loadAgreementHtml(type: Agreement, client: Pick<ApiClient, 'callApi'> = api): Promise<string | null> {
  const reply = await client.callApi('common', 'getText', { type }).catch(() => null)
  if (!reply || !succeeded(reply)) return null
  const html = String(reply.data ?? '').trim()
  // A bare "0" counts as no text, just as an empty answer does.
  return html === '' || html === '0' ? noText : tameFontSizes(html)
}

/** The texts were written for wide pages; in rem the user's own text size counts. */
export function tameFontSizes(html: string): string {
  return html
    .replace(/font-size:\s*(\d+(?:\.\d+)?)px/gi, (_all, size: string) => `font-size: ${phoneSize(Number(size)) / 16}rem`)
    .replace(/font-size:\s*medium/gi, 'font-size: 0.875rem')
}

/**
 * Only 24 px and up keeps the look of a heading, at 18; the rest is capped at 14. So 30px gives
 * 1.125rem, 20px 0.875rem and 12px 0.75rem.
 */
function phoneSize(size: number): number {
  if (size >= 24) return 18
  return Math.min(size, 14)
}
