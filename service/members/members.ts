/*
 * Puts together what one person sees of another, out of accounts, ratings, follows, the blacklist,
 * orders and the place where somebody plays. `row` is the base: `card` adds to it, and `friends`
 * sorts the people first and then makes a row for each on the page. Being hidden, by the setting
 * `yinshen`, works on both the online mark and the place, but not on what a person sees of
 * himself.
 */
import type { Member, MemberCard, Place } from '@/core/protocol/members'
import type { SettingName } from '@/core/protocol/settings'
import type { Account } from '../accounts/account'
import type { Accounts } from '../accounts/accounts'
import { engineGrades, gradeOf, integralGrades, strengthGrades } from '../common/grades'
import type { Core } from '../core/core'
import type { Page } from '../core/store'
import type { CourseLevels } from '../orders/course-levels'
import type { Orders } from '../orders/orders'
import type { Ratings } from '../ratings/ratings'
import type { Blacklist } from './blacklist'
import type { Follows } from './follows'

interface Parts {
  accounts: Accounts
  blacklist: Blacklist
  courseLevels: CourseLevels
  follows: Follows
  orders: Orders
  ratings: Ratings
  /** Where somebody plays or watches. */
  placeOf(uid: number): Place
}

/**
 * Stands in for the place of somebody hidden, so that he looks like a person who is in no room.
 */
export const nowhere: Readonly<Place> = { role: 0, roomID: 0, roomType: '', roomPlayersLength: 0 }

/** People, as others see them. */
export class Members {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** The one row of a person, for every operation that shows people. */
  row(uid: number, asker: number): Member {
    const { accounts, blacklist, follows, orders, placeOf, ratings } = this.parts
    const account = accounts.get(uid)
    const standing = ratings.standing(uid)
    const isSelf = uid === asker
    // The place is hidden here, the online mark in `seemsOnline`; a change to what `yinshen` means
    // has to reach both.
    const isHidden = !isSelf && accounts.settings(account).yinshen !== 0
    // Seen from the asker: 1 means that he follows this person, not the other way round.
    const state = follows.state(asker, uid)
    return {
      uid,
      nickname: account.nickname,
      avatar: account.avatar,
      gender: account.gender,
      ...(isSelf && { login: account.kind }),
      nationality: 'CN',
      resideprovince: account.province,
      residecity: account.city,
      realname: (isSelf ? account.realname : account.realname && '已实名') || 0,
      ...standing,
      strengthname: gradeOf(strengthGrades, standing.strength),
      integralname: gradeOf(integralGrades, standing.integral),
      ...(standing.engine > 0 && { engineName: gradeOf(engineGrades, standing.engine) }),
      totalnum: standing.strengthnum + standing.integralnum,
      creditscore: account.credit,
      isQvxVip: orders.membership(uid).ai ? 1 : 0,
      isLogin: isSelf || this.seemsOnline(account) ? 1 : 0,
      status: state,
      isFollow: state,
      isBlack: blacklist.has(asker, uid) ? 1 : 0,
      ...follows.counts(uid),
      ...(isHidden ? nowhere : placeOf(uid)),
    }
  }

  card(uid: number, asker: number): MemberCard {
    const { accounts, courseLevels, placeOf, ratings } = this.parts
    // These two are about the asker; the `role` and `roomID` that come with the row are about the
    // person shown.
    const { role: myRole, roomID: myRoomID } = placeOf(asker)
    return { ...this.row(uid, asker), isVip: courseLevels.isHeld(uid) ? 1 : 0, ...ratings.history(accounts.get(uid)), myRole, myRoomID }
  }

  /** Whether others see what this switch of the person is about. */
  shows(uid: number, asker: number, name: SettingName): boolean {
    const { accounts } = this.parts
    // A person sees his own things even with the switch off.
    return uid === asker || accounts.settings(accounts.get(uid))[name] !== 0
  }

  /** Whom the person follows, those who are there first. */
  friends(uid: number, { limit, offset }: Page): Member[] {
    const { accounts, follows } = this.parts
    // One query finds all the bots, so below an account is read only for friends who have a
    // connection.
    const bots = new Set(follows.followedBots(uid))
    const all = follows.followed(uid)
    // He may follow thousands, but few of them are there.
    const there = new Set(all.filter((friend) => bots.has(friend) || (this.core.connections.isOnline(friend) && this.seemsOnline(accounts.get(friend)))))
    // Both halves keep the order of `followed`, newest first.
    const sorted = [...there, ...all.filter((friend) => !there.has(friend))]
    // The page is cut after sorting, since somebody followed long ago may belong at the front.
    // With 3 there and a page of 20, the first page holds these 3 and the 17 newest of the others.
    // Rows take many lookups, so only the page gets them.
    return sorted.slice(offset, offset + limit).map((friend) => this.row(friend, uid))
  }

  private seemsOnline(account: Account): boolean {
    // A bot counts as there without a connection, and before its settings are looked at.
    if (account.bot === 1) return true
    return this.core.connections.isOnline(account.uid) && !this.parts.accounts.settings(account).yinshen
  }
}
