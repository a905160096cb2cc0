import { record, textOf, type PlainObject } from '@/core/json'
import type { ProviderName } from '@/core/protocol/providers'
import type { LoginPayload } from './auth-service'

/** What a phone's login service brings back from a company: its answer, the `authResult` in it, and what it tells of its user. */
export interface Authorisation {
  answer: PlainObject
  auth: PlainObject
  user: PlainObject
}

/** The fields of a login as the service knows them for each company. An id without a token proves nothing there, a code does. */
export const providerPayloads: Readonly<Record<ProviderName, (authorisation: Authorisation) => LoginPayload>> = {
  weixin({ answer, auth, user }) {
    const openId = first(auth.openid, user.openId, answer.openid)
    return {
      type: 'weixin',
      openId,
      unionId: first(auth.unionid, user.unionId, answer.unionid),
      accessToken: first(auth.access_token, auth.accessToken, answer.access_token),
      refreshToken: textOf(auth.refresh_token),
      nickName: first(user.nickName, user.nickname),
      avatarUrl: first(user.avatarUrl, user.headimgurl),
      gender: textOf(user.gender ?? user.sex),
      province: textOf(user.province),
      city: textOf(user.city),
      country: textOf(user.country),
      ...(!openId && { code: first(auth.code, answer.code) }),
    }
  },

  qq({ answer, auth, user }) {
    const openId = first(auth.openid, user.openId, answer.openid)
    return {
      type: 'qq',
      openId,
      unionid: first(auth.unionid, user.unionid, user.unionId, answer.unionid),
      accessToken: first(auth.access_token, auth.accessToken, answer.access_token),
      nickname: first(user.nickName, user.nickname),
      headimgurl: first(user.figureurl_qq_2, user.figureurl_qq_1, user.figureurl_qq, user.avatarUrl),
      gender_type: textOf(user.gender ?? user.sex),
      province: textOf(user.province),
      city: textOf(user.city),
      ...(!openId && { code: first(auth.authCode, auth.code, answer.code) }),
    }
  },

  /** Its user's id takes the place of the device's. The name comes once, with the first login. */
  apple({ answer, auth }) {
    const person = record(answer.userInfo ?? auth.user)
    const { givenName, familyName } = record(person.fullName)
    return {
      type: 'apple',
      uuid: first(typeof auth.user === 'string' ? auth.user : '', auth.openid),
      nickName: textOf(givenName) + textOf(familyName) || first(person.nickName, person.nickname),
      identityToken: first(auth.identityToken, auth.identity_token),
      authorizationCode: first(auth.authorizationCode, auth.authorization_code),
    }
  },

  huawei({ answer, auth, user }) {
    return {
      type: 'huawei',
      openid: first(auth.openid, user.openID, user.openId),
      unionid: first(auth.unionid, user.unionID, user.unionId),
      avatar: first(user.avatarUriPortrait, user.avatarUri, user.avatarUrl),
      nickname: first(user.displayName, user.nickName, user.nickname),
      authorizationCode: first(auth.authorizationCode, auth.authorization_code, auth.code, answer.code, answer.authorizationCode),
      accessToken: first(auth.access_token, auth.accessToken),
      idToken: first(auth.id_token, auth.idToken),
    }
  },
}

function first(...values: unknown[]): string {
  return values.map(textOf).find(Boolean) ?? ''
}
