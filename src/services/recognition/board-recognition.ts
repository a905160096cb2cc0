import { ref, shallowReactive, shallowRef } from 'vue'
import { Newest } from '@/core/late'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import { readImageAsJpeg } from '@/kit/files/images'
import { request, type HttpOptions } from '@/kit/http'
import type { Page } from '@/kit/pages'
import { getTopPage } from '@/utils/navigation'
import { parseRecognitionReply, type RecognitionResult } from './recognition-reply'

type Recognized = RecognitionResult & { ok: true }
type Place = readonly [x: number, y: number]

interface Options {
  /** Addresses of the service, the usual one first. */
  bases(): string[]
  /** "" for a guest. */
  uid(): string
  pick(): Promise<Blob[]>
}

/** One answer of the service, for whoever counts them. */
export interface Reading {
  ok: boolean
  /** It wants to know the corners. */
  needsCorners: boolean
  /** It knew them. */
  byCorners: boolean
  ms: number
}

const longestSide = 1280
const timeout = 15_000
const formType = { 'Content-Type': 'application/x-www-form-urlencoded' }
const notConfigured = { ok: false, error: '识别服务未配置' } as const

/** Reads positions from photos of boards. */
export class BoardRecognition {
  /** The question for the corners of a board; `image` is the photo as the service has it. */
  readonly question = shallowReactive({ open: false, image: '', savedImage: '' })
  /** Whose photo it is: the question stands over this one alone. */
  readonly asker = shallowRef<Page | null>(null)
  /** The service is being asked. */
  readonly reading = ref(false)
  private readonly options: Options
  private readonly newest = new Newest()
  /** The address that answered last: it has the photo. */
  private lastBase = ''
  private answer: (result: Recognized | null) => void = () => {}
  private told: (reading: Reading) => void = () => {}

  constructor(options: Options) {
    this.options = options
  }

  /** The user chooses a photo and, where need be, shows the corners. Null when nothing came of it: he knows why. */
  async readPosition(told: (reading: Reading) => void = () => {}): Promise<Recognized | null> {
    this.closeCorners()
    this.asker.value = getTopPage()
    const [file] = await this.options.pick()
    if (!file) return null
    this.told = told
    const read = await this.whileWanted(async () => {
      const photo = await readImageAsJpeg(file, longestSide)
      const result: RecognitionResult = photo ? await this.recognize(photo.blob) : { ok: false, error: '图片读取失败' }
      return { photo, result }
    })
    if (!read) return null
    const { photo, result, ms } = read
    told({ ok: result.ok, needsCorners: !result.ok && Boolean(result.savedImage), byCorners: false, ms })
    if (result.ok) return result
    if (result.error) toast(result.error)
    if (!result.savedImage || !photo) return null
    Object.assign(this.question, { open: true, image: photo.address, savedImage: result.savedImage })
    return new Promise((resolve) => (this.answer = resolve))
  }

  /** Four places in the pixels of the photo. After a lost connection the question stays open. */
  async submitCorners(corners: readonly Place[]): Promise<void> {
    const read = await this.whileWanted(async () => ({ result: await this.recognizeCorners(this.question.savedImage, corners) }))
    if (!read) return
    const { result, ms } = read
    this.told({ ok: result.ok, needsCorners: false, byCorners: true, ms })
    if (result.ok) this.endQuestion(result)
    else if (result.transportFail) toast(result.error)
    else {
      this.endQuestion(null)
      toast('仍未识别成功，请正对棋盘从上方重拍一张')
    }
  }

  /** The user doesn't wait for the service any longer. */
  giveUp(): void {
    this.newest.cancel()
    this.endReading()
  }

  closeCorners(): void {
    this.endQuestion(null)
  }

  /** Tells the service what the user made of its reading; nobody waits for it. */
  confirm(id: string, fen: string): void {
    const base = this.lastBase || this.options.bases()[0]
    if (!base || !id || !fen.trim()) return
    const body = new URLSearchParams({ id, fen, uid: this.options.uid() }).toString()
    // It is worth nothing to the user.
    request(`${base}/confirm`, { method: 'POST', headers: formType, body }).catch(() => {})
  }

  /** Null when the user has given up. */
  private async whileWanted<T extends object>(read: () => Promise<T>): Promise<(T & { ms: number }) | null> {
    const isNewest = this.newest.begin()
    const start = performance.now()
    this.reading.value = true
    showLoading('识别中…', true)
    try {
      const result = await read()
      return isNewest() ? { ...result, ms: Math.round(performance.now() - start) } : null
    } finally {
      if (isNewest()) this.endReading()
    }
  }

  private endReading(): void {
    this.reading.value = false
    hideLoading()
  }

  private endQuestion(result: Recognized | null): void {
    Object.assign(this.question, { open: false, image: '', savedImage: '' })
    this.answer(result)
  }

  private async recognize(photo: Blob): Promise<RecognitionResult> {
    let result: RecognitionResult = notConfigured
    const uid = this.uid()
    for (const base of this.options.bases()) {
      const form = new FormData()
      form.set('image', photo, 'board.jpg')
      result = await this.ask(`${base}/recognize${uid && `?uid=${uid}`}`, { form })
      if (result.ok || !result.transportFail) {
        this.lastBase = base
        break
      }
      console.warn('[OCR] transport fail, try fallback', base)
    }
    return result
  }

  private async recognizeCorners(savedImage: string, corners: readonly Place[]): Promise<RecognitionResult> {
    const base = this.lastBase || this.options.bases()[0]
    if (!base) return notConfigured
    if (!savedImage || corners.length !== 4) return { ok: false, error: '角点数据不完整' }
    const uid = this.uid()
    const fields = { image_path: savedImage, corners: JSON.stringify(corners.map((place) => place.map(Math.round))), ...(uid && { uid }) }
    return this.ask(`${base}/recognize_corners`, { headers: formType, body: new URLSearchParams(fields).toString() })
  }

  /** The service keeps everybody's place in its queue by it. */
  private uid(): string {
    const uid = this.options.uid()
    return /^\d+$/.test(uid) ? uid : ''
  }

  private async ask(url: string, options: Pick<HttpOptions, 'headers' | 'body' | 'form'>): Promise<RecognitionResult> {
    const failed = (error: string, ...facts: unknown[]): RecognitionResult => {
      console.warn('[OCR]', error, url, ...facts)
      return { ok: false, error, transportFail: true }
    }
    try {
      const { status, text } = await request(url, { method: 'POST', timeout, ...options })
      if (status < 200 || status >= 500) return failed('识别服务异常', status)
      try {
        return parseRecognitionReply(JSON.parse(text || '{}'))
      } catch {
        return failed('识别响应解析失败', status, text.slice(0, 120))
      }
    } catch (error) {
      return failed('识别请求出错', error)
    }
  }
}
