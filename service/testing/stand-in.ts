import type { ScanAnswer } from '@/core/protocol/accounts'
import type { Client } from './client'

let scans = 0

/** What the page that stands for the provider sends along with its user's answer. */
export async function passOf({ url }: Client, provider: string, key: string): Promise<string> {
  const page = await fetch(new URL(`/app/authorise/${provider}?key=${key}`, url))
  const [, pass = ''] = /name="pass" value="(\w+)"/.exec(await page.text()) ?? []
  return pass
}

/** Says yes on the page that stands for the provider, as this account of his; answers what the waiting app gets. */
export async function authorise(client: Client, provider: string, account: string, scan = false): Promise<ScanAnswer> {
  const key = `web-scan-${String(++scans).padStart(32, '0')}`
  const body = new URLSearchParams({ key, scan: scan ? '1' : '', account, answer: 'allow', pass: await passOf(client, provider, key) })
  await fetch(new URL(`/app/authorise/${provider}`, client.url), { method: 'POST', body })
  return (await client.api<ScanAnswer>('do=login&op=getUserinfo', { deviceId: key })).data
}

export async function codeOf(client: Client, provider: string, account: string): Promise<string> {
  const answer = await authorise(client, provider, account)
  return 'code' in answer ? answer.code : ''
}
