/*
 * Lets users sign in through other companies: the app learns which providers it can use, web pages
 * take the user through the authorisation, and the waiting app asks for the result. A scan goes
 * through callback to the company's page and back, or to standIn where this service takes the
 * company's place. The key that the app made ties the steps together: it travels in the addresses
 * and the form, and the app asks for its answer by it.
 */
import type { OauthWeb } from '@/core/protocol/accounts'
import { errnoNotFound } from '@/core/protocol/errno'
import { isProvider, type ProviderName } from '@/core/protocol/providers'
import { words } from '@/core/protocol/words'
import { randomToken } from '../core/random'
import { badRequest, Refusal, refuse } from '../core/refusal'
import { isSigned, signatureOf } from '../core/signature'
import type { Operations, Service } from '../service'
import { needed } from '../wire/input'
import { apiOps } from '../wire/registry'
import { notFound, type WebReply, type WebRequest } from '../wire/web'
import { authorisePage, outcomePage } from './authorise-page'
import { noProof } from './providers'

const longestForm = 4096
const standInPath = '/app/authorise/'

/** The key of a scan, as an app makes it. */
function scanKey(value: unknown): string {
  const key = needed(value, 200)
  // At least 16 letters, digits, underscores or hyphens. None of them needs escaping in an
  // address, so callback can put the key into one as it is.
  if (!/^[\w-]{16,}$/.test(key)) throw badRequest()
  return key
}

/**
 * The key that signs pages is drawn anew on each call, so a form opened under an earlier one is
 * told that it has expired.
 */
export function providerOperations({ providers, random, settings }: Service): Operations {
  const keys = settings.providers
  /** Signs what the stand-in's page sends: pages of other sites can't read it, and can't sign in as somebody from here. */
  const pageKey = randomToken(random)

  /** Where the company asks its user; null when it has no such page for us. */
  function companyPage(name: ProviderName, redirect: string, state: string): string | null {
    // A company without a secret in the settings gets no page. The state takes the app's key there
    // and back, and callback compares it.
    if (name === 'weixin' && keys.weixinWeb.secret) return pageAddress(`${keys.weixinPages}/connect/qrconnect`, {
      appid: keys.weixinWeb.id, scope: 'snsapi_login', redirect_uri: redirect, response_type: 'code', state,
    })
    if (name === 'qq' && keys.qq.secret) return pageAddress(`${keys.qqApi}/oauth2.0/show`, {
      which: 'Login', response_type: 'code', client_id: keys.qq.id, redirect_uri: redirect, state,
    })
    return null
  }

  /** An app's scan begins here, and the company sends its user back here. */
  async function callback({ query, address, search }: WebRequest): Promise<WebReply> {
    const name = query.get('op')
    // Only these two can be scanned; the check also narrows name to a provider for the calls
    // below.
    if (query.get('do') !== 'login' || (name !== 'weixin' && name !== 'qq')) return notFound()
    const key = scanKey(query.get('deviceId'))
    if (providers.standsIn(name)) return redirectTo(`${address}${standInPath}${name}?key=${key}&scan=1`)
    // The company adds code and state on the way back. Without them the address is the same on
    // both visits, as OAuth demands when the code is exchanged:
    // do=login&op=qq&deviceId=K&code=C&state=K becomes do=login&op=qq&deviceId=K.
    const own = search.split('&').filter((item) => !/^(code|state)=/.test(item)).join('&')
    const redirect = `${address}/app/index.php?${own}`
    const page = companyPage(name, redirect, key)
    if (!page) return outcomePage(name, '暂时不能扫码登录')
    // No state means the first visit, so the user is sent to the company; on return it is there,
    // with a code or, after a refusal, without.
    if (!query.has('state')) return redirectTo(page)
    const code = query.get('code')
    if (query.get('state') !== key) throw badRequest()
    // Nothing is written down for somebody who has proven nothing.
    return code ? finish(name, () => providers.finishScan(key, name, { ...noProof, code }, redirect)) : outcomePage(name, '已拒绝授权')
  }

  async function standIn({ address, method, path, query, read }: WebRequest): Promise<WebReply> {
    const name = path.slice(standInPath.length)
    if (!isProvider(name) || !providers.standsIn(name)) return notFound()
    if (method !== 'POST') {
      const key = scanKey(query.get('key'))
      // The pass is the signature of this one key, so a form sent with another key fails the check
      // below.
      const page = authorisePage(name, key, query.get('scan') === '1', signatureOf(pageKey, key))
      return { ...page, headers: { ...page.headers, 'Access-Control-Allow-Origin': address } }
    }
    const form = new URLSearchParams((await read(longestForm)).toString())
    const key = scanKey(form.get('key'))
    // Checked before the answer is looked at, because a refusal ends the scan too.
    if (!isSigned(pageKey, key, form.get('pass') ?? '')) return outcomePage(name, '页面已失效，请重新打开')
    if (form.get('answer') !== 'allow') {
      providers.scans.finish(key, null)
      return outcomePage(name, '已拒绝授权')
    }
    const answer = providers.standInAnswer(name, needed(form.get('account'), 16))
    return finish(name, async () => {
      // With the flag, the answer goes the same way as a code from the company; without it, it is
      // put under the key as it is.
      if (form.get('scan')) await providers.finishScan(key, name, { ...noProof, ...answer })
      else providers.scans.finish(key, answer)
    })
  }

  // Turns the result of run into a page. A Refusal is meant for the user, so its message is shown;
  // other errors go on to the caller.
  async function finish(name: ProviderName, run: () => Promise<void>): Promise<WebReply> {
    try {
      await run()
      return outcomePage(name, '授权成功')
    } catch (error) {
      if (error instanceof Refusal) return outcomePage(name, error.message)
      throw error
    }
  }

  return {
    api: apiOps({
      'login/oauthWeb': {
        who: 'any',
        run({ address }) {
          const stand_in: OauthWeb['stand_in'] = {}
          for (const name of ['weixin', 'qq', 'apple', 'huawei'] as const) {
            if (providers.standsIn(name)) stand_in[name] = `${address}${standInPath}${name}`
          }
          const wx_appid = keys.weixinWeb.secret ? keys.weixinWeb.id : stand_in.weixin ? 'stand-in' : ''
          const qq_appid = keys.qq.secret ? keys.qq.id : stand_in.qq ? 'stand-in' : ''
          if (!wx_appid && !qq_appid && Object.keys(stand_in).length === 0) throw refuse(words.notConfigured)
          return { wx_appid, qq_appid, callback_base: address, stand_in }
        },
      },
      /** Asked again and again by the app that waits for a scan. */
      'login/getUserinfo': {
        who: 'any',
        run(_call, { deviceId }) {
          const answer = providers.scans.answer(scanKey(deviceId))
          // Undefined and null differ: nobody has answered yet, so asking again makes sense, or
          // the user has refused.
          if (answer === undefined) throw refuse('等待授权', errnoNotFound)
          if (answer === null) throw refuse('已拒绝授权')
          return answer
        },
      },
    }),
    web: { '/app/index.php': callback, '/app/': standIn },
  }
}

function pageAddress(url: string, query: Record<string, string>): string {
  // URLSearchParams escapes the values, so a redirect address with its own question mark and
  // ampersands stays one parameter.
  return `${url}?${new URLSearchParams(query).toString()}`
}

function redirectTo(address: string): WebReply {
  // Not stored, so that opening the address again reaches the service.
  return { status: 302, headers: { Location: address, 'Cache-Control': 'no-store' }, body: '' }
}
