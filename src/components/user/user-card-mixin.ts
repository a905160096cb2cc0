import { pageMixin } from '@/kit/pages'
import { navigatePage } from '@/utils/navigation'
import { currentUid } from '@/utils/stored'
import { accountService, memberService, requireLogin } from '@/wiring'
import { cachedUserCard, cacheUserCard, emptyUserCard, withMember, type UserCard } from './user-card'

/** The user in the head of a tab page: from the cache at once, then as the server knows him. */
export interface UserCardFeature {
  member: UserCard
  readonly guestCard: boolean
  applyCachedUserCard(): void
  refreshUserCard(): Promise<void>
  /** Takes over what a reply says about this user, unless another one has come since. */
  updateUserCard(uid: string, row: unknown): void
  onAvatar(): void
}

export interface UserCardPage extends UserCardFeature {
  /** Loads the page for its user. */
  boot(): Promise<void>
}

export const userCardMixin = pageMixin<UserCardPage, UserCardFeature>({
  data: () => ({ member: { ...emptyUserCard } }),

  computed: {
    guestCard() {
      return this.member.uid === ''
    },
  },

  methods: {
    applyCachedUserCard() {
      const cached = cachedUserCard()
      this.member = this.member.uid === cached.uid ? withMember(cached, this.member) : cached
    },

    async refreshUserCard() {
      const uid = currentUid()
      if (!uid) return
      const take = (row: unknown) => this.updateUserCard(uid, row)
      await Promise.allSettled([
        memberService.getMemberInfo(uid).then(take),
        accountService.getSelfMemberInfo().then(({ login }) => take({ login })),
      ])
    },

    updateUserCard(uid, row) {
      if (!uid || uid !== currentUid() || uid !== this.member.uid) return
      this.member = withMember(this.member, row)
      cacheUserCard(this.member)
    },

    onAvatar() {
      if (this.member.uid) void navigatePage(`/pages/user/profile?infoUid=${encodeURIComponent(this.member.uid)}`)
      else requireLogin({ resume: () => void this.boot() })
    },
  },
})
