/*
 * Finds, fetches and applies updates of two kinds: a new shell, or new signed code for the
 * installed shell. A background run first installs code staged by an earlier run and restarts;
 * otherwise it asks the service, then stages new code or offers a shell package. A check by the
 * user takes the same search but answers with questions and toasts. Both kinds of run exclude each
 * other through `background` and `manual`. A forced update sets a gate, and while it stands,
 * failed attempts start a retry timer that leads back into the background run.
 */
import type { Clock } from '@/core/clock'
import { withLimit } from '@/core/late'
import type { Plugins } from '@/kit/native'
import type { AppVersion } from '@/kit/updates'
import type { ClientConfig } from '@/utils/client-config'
import type { queueModal } from '@/utils/modal-queue'
import { clearForegroundMark } from '@/utils/usage/foreground-mark'
import { usageEventAppUpdateApplied, usageEventAppUpdateFail, usageEventAppUpdateFound } from '@/utils/usage/usage-events'
import type { UsageEvent, UsageFields } from '@/utils/usage/usage-tracker'
import { compareVersions, getAppVersionInfo, normalizeVersionCode } from './app-version'
import { hasForcedGate, openGateFor, setGate } from './forced-gate'
import { cachedFullPackage, downloadFullPackage } from './full-package'
import { waitPageStackSettled } from './settled-pages'
import { countFailure, decideStaged, discardStaged, readStaged, stagePackage, type StagedPackage } from './staged-package'
import { fetchUpdateInfo, type UpdateInfo } from './update-info'

/**
 * Waits before the first, second and third retry of a forced update; further ones keep the last.
 */
const retryMs = [10_000, 30_000, 60_000]
const cacheLimitMs = 1500

interface AppUpdateOptions {
  clock: Clock
  /** null outside of the phone shells: there is nothing to update. */
  updates: Plugins['Updates'] | null
  config: ClientConfig
  platform: 'android' | 'ios' | 'web'
  ask: typeof queueModal
  toast(text: string): void
  showLoading(text: string): void
  hideLoading(): void
  track(event: UsageEvent, fields: UsageFields): void
  isOnWifi(): boolean
  /** Where the app came from; a store's app is updated there. */
  channel(): string
  /** While a store reviews the app nothing else than a store may update it. */
  inReview(): boolean
  /**
   * False means that no store opened; `updateShell` then falls back to the package, except during
   * a review.
   */
  openMarket(channel: string): Promise<boolean>
  openStore(url: string): Promise<boolean>
}

interface FoundUpdate {
  info: UpdateInfo
  /** A new shell, or new code for this one. */
  type: 'pkg' | 'wgt'
  current: AppVersion
}

/**
 * The shell goes first: a higher version code gives `pkg` even if code is offered too. Code fits
 * only the same shell, so with shell 1 and code 1.0.1 installed, an offer of shell 1 and code
 * 1.0.2 gives `wgt`. An older shell or equal code gives `none`.
 */
export function decideUpdateAction(info: UpdateInfo, current: AppVersion): FoundUpdate['type'] | 'none' {
  const [newest, installed] = [normalizeVersionCode(info.versionCode), normalizeVersionCode(current.versionCode)]
  if (newest > installed) return 'pkg'
  return newest === installed && info.wgtUrl && current.wgtVersion && compareVersions(info.wgtVersion, current.wgtVersion) === 1 ? 'wgt' : 'none'
}

/** Keeps the app up to date: by itself at each launch, and when the user asks. */
export class AppUpdate {
  private readonly options: AppUpdateOptions
  /**
   * The run in progress, or null. Later callers share it, and it keeps a manual check from
   * starting beside it.
   */
  private background: Promise<void> | null = null
  private manual: Promise<void> | null = null
  /** The code that this run began with; what is installed since needs a restart. */
  private startupVersion = ''
  /**
   * Picks the next delay. It goes back to 0 only when an answer of the service leaves no forced
   * gate.
   */
  private retries = 0
  /**
   * Set exactly while a retry is waiting, so there is at most one timer.
   */
  private stopRetry: (() => void) | null = null

  constructor(options: AppUpdateOptions) {
    this.options = options
  }

  canUpdate(): boolean {
    return this.options.updates !== null && this.options.config.appUpdateUrl !== ''
  }

  /** At each launch. */
  runInBackground(): Promise<void> {
    const { updates } = this.options
    if (!updates || this.manual) return Promise.resolve()
    // Errors end in the console, so callers may ignore the promise; it is cleared on failure too,
    // or no later run could start.
    this.background ??= this.update(updates)
      .catch((error: unknown) => console.warn('[app-update]', error))
      .finally(() => {
        this.background = null
      })
    return this.background
  }

  /** When the app comes back: an update that it can't do without is looked for again. */
  resumeForced(): void {
    if (hasForcedGate()) void this.runInBackground()
  }

  /** The user asks, and hears what there is. */
  async check(): Promise<void> {
    const { toast, updates } = this.options
    if (this.background) return toast('更新检查正在后台进行，请稍后再试')
    if (!updates || !this.canUpdate()) return toast('当前环境不支持应用内更新')
    // A second tap joins the check that is under way. Errors are passed on to the caller here,
    // unlike in the background.
    this.manual ??= this.updateNow(updates).finally(() => {
      this.manual = null
    })
    await this.manual
  }

  private async update(updates: Plugins['Updates']): Promise<void> {
    const current = await getAppVersionInfo(this.options.updates)
    // Only the first version read is kept. Later runs of the same updater must not replace it, or
    // `tellNewest` couldn't see that newer code was installed meanwhile.
    this.startupVersion ||= current?.wgtVersion ?? ''
    // Staged code comes before any request, so it is applied without a connection too. A failed
    // install returns false and the search goes on.
    if (current && (await this.installStaged(updates, current))) return
    const found = await this.findUpdate()
    if (!found) return
    // Code is staged on any platform. A shell is offered by itself only on Android, with a package
    // address, to an app that isn't updated through a store.
    if (found.type === 'wgt') await this.stageInBackground(updates, found)
    else if (this.options.platform === 'android' && found.info.pkgUrl && !this.prefersMarket()) await this.offerFullPackage(updates, found.info)
  }

  /** True when the app starts anew with the code that was waiting. */
  private async installStaged(updates: Plugins['Updates'], current: AppVersion): Promise<boolean> {
    const { clock, platform } = this.options
    const waiting = readStaged()
    const decision = decideStaged(waiting, current)
    if (!waiting || decision === 'none') return false
    // The record can outlive its file. A missing file, or an error while looking for it, drops the
    // record so that the update can be fetched anew.
    if (decision === 'discard' || !(await updates.exists(waiting.path).catch(() => false))) {
      await discardStaged(updates)
      return false
    }
    // Both outcomes lead to the install: pages that don't settle only delay it, and `settled` is
    // merely reported.
    const { settled, waited } = await waitPageStackSettled(clock)
    log(`挂起包 ${waiting.version}：首屏${settled ? '已稳定' : '未稳定（封顶放行）'}，等了 ${waited}ms，开始安装`)
    if (!(await installed(updates, waiting.path))) {
      // The package stays for another try until `countFailure` gives it up.
      await this.noteFailedInstall(updates, waiting)
      if (platform === 'android') await this.clearWebCache(updates)
      return false
    }
    // Removed before the restart, after which nothing more of this run can be relied on; the next
    // launch shouldn't find it waiting.
    await discardStaged(updates)
    this.track(usageEventAppUpdateApplied, { type: 'wgt', phase: 'installed', to: waiting.version, settled: Number(settled), wait: waited })
    log(`挂起包 ${waiting.version} 安装成功，清 webview 缓存`)
    // Awaited before the restart, so clearing gets its time, up to the limit.
    await this.clearWebCache(updates)
    log('缓存已清，重启')
    this.restart()
    return true
  }

  private async noteFailedInstall(updates: Plugins['Updates'], waiting: StagedPackage): Promise<void> {
    const attempts = await countFailure(updates, waiting)
    this.track(usageEventAppUpdateFail, { type: 'wgt', phase: 'install', to: waiting.version, attempts })
    log(`挂起包 ${waiting.version} 安装失败（第 ${attempts} 次）`)
  }

  private async clearWebCache(updates: Plugins['Updates']): Promise<void> {
    // Clearing is a help and no condition: after 1500 ms, or on an error, the caller goes on as if
    // it had worked.
    await withLimit(updates.clearWebCache(), cacheLimitMs, this.options.clock, () => new Error('timeout')).catch(() => undefined)
  }

  private async findUpdate(): Promise<FoundUpdate | null> {
    if (!this.canUpdate()) return null
    const current = await getAppVersionInfo(this.options.updates)
    // Done before the request, so an app that has become new enough is let through even when the
    // service can't be reached.
    if (current) openGateFor(current)
    const info = current && (await fetchUpdateInfo(this.options.config, current))
    // No answer may still leave a gate from an earlier run, so the search has to be repeated.
    if (!info) return this.nothingYet()
    // The service has answered, so the waiting retry is void. It must go before the lines below,
    // since `retryForced` does nothing while a timer is set.
    this.endRetry()
    setGate(info, current)
    // While the gate stands the count goes on, so answers that don't solve it don't shorten the
    // waits again.
    if (!hasForcedGate()) this.retries = 0
    const type = decideUpdateAction(info, current)
    if (type === 'none') return this.nothingYet()
    this.track(usageEventAppUpdateFound, { type, to: info.wgtVersion || info.versionName, forced: Number(info.forced) })
    return { info, type, current }
  }

  private nothingYet(): null {
    this.retryForced()
    return null
  }

  /** While an update is forced, the app doesn't stop looking for it. */
  private retryForced(): void {
    if (this.stopRetry || !hasForcedGate()) return
    // The index stops at the last entry: calls with `retries` at 0, 1, 2 and 3 wait 10, 30, 60 and
    // 60 seconds.
    const delay = retryMs[Math.min(this.retries++, retryMs.length - 1)] ?? 0
    this.stopRetry = this.options.clock.after(delay, () => {
      // Cleared before the run starts, or that run couldn't set the next retry.
      this.stopRetry = null
      // The gate may have opened during the wait, and a run in progress sets its own retry if it
      // fails.
      if (hasForcedGate() && !this.background) void this.runInBackground()
    })
  }

  private endRetry(): void {
    this.stopRetry?.()
    this.stopRetry = null
  }

  private async stageInBackground(updates: Plugins['Updates'], found: FoundUpdate): Promise<void> {
    const staged = await this.stage(updates, found, { silent: 1 })
    // Code that isn't forced stays silent and is installed at the next launch.
    if (!found.info.forced) return
    if (!staged) this.retryForced()
    else if (this.options.platform !== 'ios') await this.offerRestart(`${found.info.wgtVersion} 已下载，重启应用后生效`, true)
  }

  private async stage(updates: Plugins['Updates'], { info, current }: FoundUpdate, extra: UsageFields): Promise<boolean> {
    // The installed shell's version code is passed along with the package, as is the key for its
    // signature. True means stored and ready, not installed.
    const result = await stagePackage(updates, info, current.versionCode, this.options.config.updatePublicKey)
    const phase = result.ok ? 'staged' : result.reason
    this.track(result.ok ? usageEventAppUpdateApplied : usageEventAppUpdateFail, { type: 'wgt', phase, to: info.wgtVersion, ...extra })
    return result.ok
  }

  private async offerFullPackage(updates: Plugins['Updates'], info: UpdateInfo): Promise<void> {
    const { isOnWifi, toast } = this.options
    // A package from an earlier download needs no network, so it goes straight to the install
    // question.
    let path = await cachedFullPackage(updates, info.versionName)
    // On Wi-Fi the package is fetched before anyone is asked; on another network the user has to
    // agree first.
    if (!path && isOnWifi()) {
      path = await downloadFullPackage(updates, info.pkgUrl, info.versionName)
      if (!path) return this.failDownload(info, { phase: 'predl' })
    }
    if (!path) {
      if (!(await this.offer(info, '本次为整包更新，将下载安装包（当前非 Wi-Fi 网络）', '下载更新', '稍后'))) return
      toast('正在后台下载安装包…')
      path = await downloadFullPackage(updates, info.pkgUrl, info.versionName)
      if (!path) {
        toast('下载失败，请稍后重试')
        return this.failDownload(info, { phase: 'dl' })
      }
    }
    await this.offerInstall(updates, info, path)
  }

  private failDownload(info: UpdateInfo, fields: UsageFields): void {
    this.track(usageEventAppUpdateFail, { type: 'pkg', to: info.versionName, ...fields })
    // Without this, a forced update would rest until the app is launched or comes back.
    if (info.forced) this.retryForced()
  }

  private async offerInstall(updates: Plugins['Updates'], info: UpdateInfo, path: string, extra: UsageFields = {}): Promise<void> {
    const content = lines(info.versionName, info.note, '安装包已下载完成，点安装即可升级')
    if (!(await this.ask(info.forced, { title: '新版本已就绪', content, confirmText: '立即安装', cancelText: '稍后' }))) return
    // True says that the installer accepted the package. Unlike staged code, a shell isn't
    // followed by a restart from here.
    const ok = await installed(updates, path)
    this.track(ok ? usageEventAppUpdateApplied : usageEventAppUpdateFail, { type: 'pkg', to: info.versionName, ...extra })
    if (ok) return
    this.options.toast('安装失败，请稍后重试')
    if (info.forced) this.retryForced()
  }

  private async updateNow(updates: Plugins['Updates']): Promise<void> {
    const { showLoading, hideLoading, platform } = this.options
    showLoading('检查中…')
    // Hidden on success and failure alike, and before any question or toast of the result appears.
    const found = await this.findUpdate().finally(hideLoading)
    if (!found) await this.tellNewest()
    else if (found.type === 'wgt') await this.updateCode(updates, found)
    else if (platform === 'ios') await this.leadToAppStore(found.info)
    else if (platform === 'android' && found.info.pkgUrl) await this.updateShell(updates, found.info)
    else if (await this.offer(found.info, '请前往应用市场更新', '去更新')) this.options.toast('请打开应用市场搜索本应用更新')
  }

  private async tellNewest(): Promise<void> {
    const current = await getAppVersionInfo(this.options.updates)
    const waiting = readStaged()
    // Nothing new at the service can still mean that code was staged earlier and waits for a
    // restart.
    if (current && waiting && decideStaged(waiting, current) === 'install') return this.offerRestart(`${waiting.version} 已下载，重启应用后生效`)
    // Started with 1.0.1 and now reading 1.0.2 means that the new code is installed but not yet
    // running. An empty start version, when no background run has read one, skips this.
    const isNew = current && this.startupVersion && compareVersions(current.wgtVersion, this.startupVersion) === 1
    if (isNew) await this.offerRestart(`${current.wgtVersion} 已下载安装，重启应用后生效`)
    else this.options.toast('已是最新版本')
  }

  private async offerRestart(content: string, forced = false): Promise<void> {
    const wanted = await this.ask(forced, { title: '新版本已就绪', content, confirmText: '立即重启', cancelText: '稍后' })
    if (wanted) this.restart()
  }

  private async updateCode(updates: Plugins['Updates'], found: FoundUpdate): Promise<void> {
    const { platform, toast } = this.options
    const { wgtVersion, note, forced } = found.info
    // iOS isn't asked, because the app isn't restarted there: the code is stored and a toast says
    // that it takes effect later.
    if (platform !== 'ios') {
      const content = lines(wgtVersion, note, '是否立即更新？（更新后自动重启）')
      if (!(await this.ask(forced, { title: '发现新版本', content, confirmText: '立即更新' }))) return
    }
    toast('正在更新…')
    // Staging checks and stores the code; the restart below lets the next launch install it.
    if (!(await this.stage(updates, found, { manual: 1 }))) {
      toast('更新失败，请稍后重试')
      if (forced) this.retryForced()
    } else if (platform === 'ios') toast('新版本已下载，重启应用后生效')
    else this.restart()
  }

  private async leadToAppStore({ iosStoreUrl, versionName }: UpdateInfo): Promise<void> {
    const { ask, openStore, toast } = this.options
    if (!iosStoreUrl) return toast('新版本审核中，请稍后在 App Store 更新')
    const wanted = await ask({ title: '发现新版本', content: `${versionName} 已上架，请前往 App Store 更新`, confirmText: '去更新' })
    if (wanted && !(await openStore(iosStoreUrl))) toast('请前往 App Store 更新')
  }

  private async updateShell(updates: Plugins['Updates'], info: UpdateInfo): Promise<void> {
    const { channel, inReview, openMarket, toast } = this.options
    // Remembered because a user sent to a store has already agreed to update and isn't asked again
    // before the download.
    const viaMarket = this.prefersMarket()
    if (viaMarket) {
      if (!(await this.offer(info, '请前往应用市场更新', '去更新'))) return
      if (await openMarket(channel())) return
      // During a review the package is no way out, so a failed store ends here with a hint.
      if (inReview()) return toast('请打开应用市场搜索本应用更新')
      toast('未找到应用市场，改为下载安装包')
    }
    let path = await cachedFullPackage(updates, info.versionName)
    if (!path) {
      if (!viaMarket && !(await this.offer(info, '本次为整包更新，将下载安装包', '下载更新'))) return
      toast('正在后台下载安装包…')
      path = await downloadFullPackage(updates, info.pkgUrl, info.versionName)
    }
    // The package is there, from now or from before; `manual` marks in the usage data that the
    // user asked for it.
    if (path) return this.offerInstall(updates, info, path, { manual: 1 })
    toast('下载失败，请稍后重试')
    this.failDownload(info, { phase: 'dl', manual: 1 })
  }

  private prefersMarket(): boolean {
    const { channel, inReview } = this.options
    // A review outranks the channel: even an app with the channel `direct` is then sent to a
    // store.
    return inReview() || channel() !== 'direct'
  }

  private offer({ versionName, note, forced }: UpdateInfo, what: string, confirmText: string, cancelText = '取消'): Promise<boolean> {
    return this.ask(forced, { title: '发现新版本', content: lines(versionName, note, what), confirmText, cancelText })
  }

  /** What is forced can't be put off, not with the back key either. */
  private ask(forced: boolean, question: { title: string; content: string; confirmText: string; cancelText?: string }): Promise<boolean> {
    // Several lines, such as version, note and question, read better from the left; a single one
    // is centred.
    const contentAlign = question.content.includes('\n') ? 'left' : 'center'
    // Spread last, so that a forced question overrides the rest; when `forced` is false the spread
    // adds nothing.
    return this.options.ask({ ...question, contentAlign, ...(forced && { showCancel: false, maskClose: false }) })
  }

  private restart(): void {
    // Has to come first, as the restart ends this run.
    clearForegroundMark()
    this.options.updates?.restart()
  }

  private track(event: UsageEvent, fields: UsageFields): void {
    this.options.track(event, fields)
  }
}

function lines(...texts: string[]): string {
  // Empty texts leave no blank line: a version, an empty note and a question give two lines.
  return texts.filter(Boolean).join('\n')
}

function installed(updates: Plugins['Updates'], path: string): Promise<boolean> {
  // Turns a refused install into false, so callers can count or report it without a catch; the
  // reason is dropped.
  return updates.install(path).then(() => true, () => false)
}

function log(text: string): void {
  console.info(`[app-update] ${text}`)
}
