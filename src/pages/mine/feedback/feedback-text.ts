import { device } from '@/kit/device'
import { resolveAppVersion } from '@/platform/update/app-version'
import { formatDateTime } from '@/utils/dates'
import { appDisplayName } from '@/utils/product'
import { recentErrors } from '@/utils/usage/report-error'

const longestFacts = 180

export interface Wish {
  title: string
  pain: string
  idea: string
}

/** "" while there is nothing to send. A title alone says too little. */
export function wishText({ title, pain, idea }: Wish): string {
  if (!pain.trim() && !idea.trim()) return ''
  const parts = [['【', title, '】'], ['目前痛点：', pain, ''], ['我的想法：', idea, '']] as const
  return parts.filter(([, text]) => text.trim()).map(([before, text, after]) => `${before}${text.trim()}${after}`).join('\n')
}

const mark = `\n—— ${appDisplayName} | `

/** The text and, for whoever looks into it, the app, the phone and what went wrong last. */
export async function withDiagnostics(text: string): Promise<string> {
  const { runtime, platform, brand, model } = device
  const error = recentErrors.at(-1)
  const facts = [
    `v${(await resolveAppVersion()) || '1.0.0'}`,
    [runtime, platform].filter(Boolean).join('/'),
    [brand, model].filter(Boolean).join(' '),
    error && `err[${error.kind}]${error.message.slice(0, 60)}@${formatDateTime(error.ts, 'HH:mm')}`,
  ]
  return text + mark + facts.filter(Boolean).join(' | ').replace(/["'<>&]/g, '').slice(0, longestFacts)
}

/** What the user wrote himself. */
export function withoutDiagnostics(content: string): string {
  return content.slice(0, content.includes(mark) ? content.lastIndexOf(mark) : undefined)
}
