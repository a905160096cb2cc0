import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { appDisplayName } from '@/utils/product'
import { api } from '@/wiring'

const agreementTitles: Readonly<Record<string, string>> = {
  userAgent: '用户协议',
  privacy: '隐私协议',
  appPermission: `${appDisplayName}权限申请与使用情况`,
  infoCollect: '个人信息收集清单',
  thirdInfoCollect: '第三方信息共享清单',
}

export function agreementTitle(type: string): string {
  return (Object.hasOwn(agreementTitles, type) && agreementTitles[type]) || 'VIP购买协议'
}

/** null: it couldn't be loaded. */
export async function loadAgreementHtml(type: string, client: Pick<ApiClient, 'callApi'> = api): Promise<string | null> {
  const reply = await client.callApi('common', 'getText', { type }).catch(() => null)
  if (!reply || !succeeded(reply)) return null
  const html = String(reply.data ?? '').trim()
  return html === '' || html === '0' ? '<p style="text-align: center; color: #999">暂无内容</p>' : tameFontSizes(html)
}

/** The texts were written for wide pages; in rem the user's own text size counts. */
export function tameFontSizes(html: string): string {
  return html
    .replace(/font-size:\s*(\d+(?:\.\d+)?)px/gi, (_all, size: string) => `font-size: ${phoneSize(Number(size)) / 16}rem`)
    .replace(/font-size:\s*medium/gi, 'font-size: 0.875rem')
}

function phoneSize(size: number): number {
  if (size >= 24) return 18
  return Math.min(size, 14)
}
