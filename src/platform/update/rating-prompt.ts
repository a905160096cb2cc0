/*
 * Decides when to ask for a rating and remembers the answer. A trigger, either a third win or a
 * direct call of schedule, starts a timer; when it fires, show waits for the user to be at rest,
 * checks the stored state and only then opens the dialog. The streak and the last answer are kept
 * in storage and so outlast the instance, while the flag against two prompts at once lives in
 * memory.
 */
import type { Clock } from '@/core/clock'
import { numberOf, parseJsonText, record, textOf } from '@/core/json'
import { errorText } from '@/network/connection/net-log'
import type { queueModal } from '@/utils/modal-queue'
import { appDisplayName } from '@/utils/product'
import { stored } from '@/utils/stored'
import { usageEventRatePromptGo, usageEventRatePromptLater, usageEventRatePromptShow } from '@/utils/usage/usage-events'
import type { UsageEvent, UsageFields } from '@/utils/usage/usage-tracker'

export type RatingTrigger = 'win_streak' | 'endgame_pass' | 'lesson_evaluate'

interface RatingPromptOptions {
  clock: Clock
  canRate(): boolean
  /** "" is unknown. */
  getVersion(): Promise<string>
  openReview(): Promise<boolean>
  userAtRest(): Promise<void>
  ask: typeof queueModal
  toast(text: string): void
  track(event: UsageEvent, fields: UsageFields): void
}

interface Asked {
  neverAsk: boolean
  lastPromptVersion: string
  lastPromptAt: number
}

const delayMs = 2000
const restMs = 7 * 86_400_000
const streakLength = 3

const asked = stored('rate-app:state', {
  read(value): Asked {
    const { neverAsk, lastPromptVersion, lastPromptAt } = record<Asked>(parseJsonText(value))
    return { neverAsk: neverAsk === true, lastPromptVersion: textOf(lastPromptVersion), lastPromptAt: numberOf(lastPromptAt) }
  },
  write: JSON.stringify,
})
const streak = stored('rate-app:streak', { read: numberOf, write: String })

/** Asks for a rating when the user is happy: once in a version, at most once a week, never again after he went there. */
export class RatingPrompt {
  private readonly options: RatingPromptOptions
  private showing = false

  constructor(options: RatingPromptOptions) {
    this.options = options
  }

  /** With every finished game of the user's own; the third win in a row is such a moment. */
  noteWin(won: boolean): void {
    // Where rating isn't possible the stored streak stays as it is, even after a loss.
    if (!this.options.canRate()) return
    const wins = won ? streak.read() + 1 : 0
    // The third win stores 0, so the next prompt takes three new wins: 2 + 1 = 3, 3 % 3 = 0.
    streak.write(wins % streakLength)
    if (wins >= streakLength) this.schedule('win_streak')
  }

  schedule(trigger: RatingTrigger, delay = delayMs): void {
    if (this.options.canRate()) this.options.clock.after(delay, () => void this.show(trigger))
  }

  private async show(trigger: RatingTrigger): Promise<void> {
    // A trigger that comes while another is waiting or on screen is dropped, not queued. The flag
    // must be set before the first await, or two timers could both get through.
    if (this.showing) return
    this.showing = true
    try {
      // After a third win the next game may have begun.
      await this.options.userAtRest()
      const version = await this.options.getVersion()
      // An unknown version asks nothing, since the answer couldn't be tied to it.
      if (version && this.isDue(version)) await this.ask(trigger, version)
    } catch (error) {
      console.warn('[rating]', errorText(error))
    } finally {
      this.showing = false
    }
  }

  private isDue(version: string): boolean {
    const { neverAsk, lastPromptVersion, lastPromptAt } = asked.read()
    // Both limits must have passed: after a prompt in 1.0, version 1.1 isn't due on day 3 but is
    // on day 7. A time of 0 means that nobody was asked yet.
    return !neverAsk && lastPromptVersion !== version && (lastPromptAt <= 0 || this.options.clock.now() - lastPromptAt >= restMs)
  }

  private async ask(trigger: RatingTrigger, version: string): Promise<void> {
    const { ask, clock, openReview, toast, track } = this.options
    // Taken before the dialog opens, so the week counts from the showing, however long the answer
    // takes.
    const lastPromptAt = clock.now()
    track(usageEventRatePromptShow, { trigger })
    const goes = await ask({
      title: `喜欢${appDisplayName}吗？`, content: '给个好评鼓励一下，我们会做得更好', confirmText: '去评分', cancelText: '下次再说',
    })
    // Stored before the market opens: a user who agreed isn't asked again even if no market is
    // found. If the dialog itself fails, nothing is stored.
    asked.write({ neverAsk: goes, lastPromptVersion: version, lastPromptAt })
    track(goes ? usageEventRatePromptGo : usageEventRatePromptLater, { trigger })
    if (goes && !(await openReview())) toast('未找到应用市场')
  }
}
