/*
 * Runs addresses through the filter for foreign pictures against a fixed service address: a known
 * path keeps its place but gets the service's host, and the rest become empty.
 */
import { expect, it, vi } from 'vitest'
import { ownMediaUrl } from './media-url'

vi.mock('@/utils/client-config', () => ({ clientConfig: { mediaUrl: 'http://service/' } }))

it('asks only the service for what others name', () => {
  const cases: [named: string, asked: string][] = [
    ['http://service/media/up/x-1_y.png', 'http://service/media/up/x-1_y.png'],
    ['http://192.168.1.5:8787/media/up/x.png', 'http://service/media/up/x.png'],
    ['/static/share/app.png', '/static/share/app.png'],
    ['https://elsewhere.example/pixel.png', ''],
    ['//elsewhere.example/media/x.png', ''],
    ['/media/../dev/login', ''],
    ['/media/%2e%2e/dev/login', ''],
    ['/media/x.png?uid=1', ''],
    ['data:image/gif;base64,R0lGODlhAQABAAAAACw=', ''],
    ['', ''],
  ]
  // The address doubles as the assertion message, so a failure names its case.
  for (const [named, asked] of cases) expect(ownMediaUrl(named), named).toBe(asked)
})
