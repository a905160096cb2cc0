/*
 * Checks which action each channel resolves to in a given environment, as a table of cases. Every
 * row outside WeChat is run a second time without a link.
 */
import { expect, it } from 'vitest'
import { clientConfig } from '@/utils/client-config'
import { resolveShareChannel, type ShareAction, type ShareChannel, type ShareEnvironment } from './share-channels'

const info = { title: '将军 & 抽车', desc: '', link: 'https://site.example/s/chess/5', image: 'https://site.example/a.png' }
/**
 * Only the QQ address is replaced. The qzone row expects a copy, so it relies on clientConfig
 * having no qzoneShareUrl.
 */
const addresses = { ...clientConfig, qqShareUrl: 'https://qq.example/share' }

it.each<[Exclude<ShareChannel['key'], 'dm'>, ShareEnvironment, Partial<ShareAction>]>([
  ['copy', 'browser', { type: 'copy' }],
  ['wx-timeline', 'native', { type: 'native', provider: 'weixin', scene: 'WXSceneTimeline' }],
  ['wx-session', 'wechat', { type: 'wx-guide', scene: 'wx-session' }],
  ['wx-session', 'browser', { type: 'qr' }],
  ['qq', 'native', { type: 'native', provider: 'qq' }],
  ['qzone', 'native', { type: 'copy' }],
  ['qq', 'browser', {
    type: 'open-url',
    url: 'https://qq.example/share?url=https%3A%2F%2Fsite.example%2Fs%2Fchess%2F5&title=%E5%B0%86%E5%86%9B%20%26%20%E6%8A%BD%E8%BD%A6&' +
      'summary=%E5%B0%86%E5%86%9B%20%26%20%E6%8A%BD%E8%BD%A6&pics=https%3A%2F%2Fsite.example%2Fa.png&site=Zanqo%E8%B1%A1%E6%A3%8B',
  }],
])('shares by %s in %s', (key, environment, action) => {
  // A partial match: the native qq row can leave out its empty scene.
  expect(resolveShareChannel(key, environment, info, addresses)).toMatchObject(action)
  // WeChat's row is left out because the guide is chosen before the link is looked at.
  if (environment !== 'wechat') expect(resolveShareChannel(key, environment, { ...info, link: '' }, addresses)).toEqual({ type: 'no-link' })
})
