/*
 * Carries out the commands of a page's chart field on an ECharts instance and calls the page back
 * when a pressed pointer reaches another place. A drawing waits until the engine is loaded and its
 * element exists; then drawWaiting opens or reuses the chart, and draw sets the picture and the
 * marker. The context is kept, so fit can draw again after a change of size without a new command.
 * Sequence numbers decide which commands count, and they start over after dispose.
 */
import type { ECharts, init } from 'echarts/core'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import type { ViewHandle } from '@/kit/view-module'
import { loadVendorScript } from '@/utils/vendor-script'
import type { ChartKind } from './chart-kind'
import type { ChartCommand, ChartDrawing, ChartHit } from './command'
import { PlaceMarker } from './place-marker'

export interface ChartHostOptions<Context> {
  /** Id of the element that shows the chart, within the page. */
  hostId: string
  chart: ChartKind<Context>
  onHitMethod?: string
}

export interface ChartCmdHost {
  /** Takes what the page's field holds; anything but a newer command is ignored. */
  handle(command: unknown): void
  /**
   * Also forgets the last number, so that a writer starting again at 1 is heard. A loaded engine
   * is kept.
   */
  dispose(): void
}

export interface ChartEngine {
  init: typeof init
}

interface OpenChart {
  element: HTMLElement
  echarts: ECharts
  marker: PlaceMarker
  end(): void
}

/** The reading end of a chart's commands: makes the chart at the first drawing and reports the finger on it. */
export function createChartCmdHost<Context>(
  view: ViewHandle,
  { hostId, chart, onHitMethod = 'onChartHit' }: ChartHostOptions<Context>,
  load: () => Promise<ChartEngine> = loadEngine,
): ChartCmdHost {
  let engine: ChartEngine | null = null
  let loading = false
  // Holds one drawing: a newer one replaces it while the engine loads.
  let waiting: ChartDrawing<Context> | null = null
  let open: OpenChart | null = null
  let lastSeq = 0
  let context: Context | null = null
  // Key of the picture on the canvas; "" makes the next draw set the options.
  let picture = ''
  // The place reported last since the latest drawing; null while there is none, and then the
  // marked place counts instead.
  let lastIndex: number | null = null

  function handle(command: unknown): void {
    if (!isChartCommand<Context>(command)) return
    // An element that has just appeared brings the last command once more.
    const isNew = command.seq > lastSeq || (command.seq === lastSeq && hostElement() !== open?.element)
    // With 5 handled last, 4 is dropped, and 5 passes again only if the element isn't the one the
    // open chart uses.
    if (!isNew) return
    lastSeq = command.seq
    if (command.action === 'destroy') tearDown()
    else if (command.action === 'resize') fit()
    else if (command.action === 'setOption') {
      waiting = command
      if (engine) drawWaiting(engine)
      else void start()
    }
  }

  function hostElement(): HTMLElement | null {
    // Looked up each time, as the page may have replaced the element.
    return view.root.querySelector<HTMLElement>(`[id="${hostId}"]`)
  }

  async function start(): Promise<void> {
    // The running load will draw whatever is waiting when it ends, so a second one isn't needed.
    if (loading) return
    loading = true
    try {
      engine = await load()
      drawWaiting(engine)
    } catch (error) {
      console.warn(`[chartR/${hostId}] the chart engine could not be loaded`, error)
    }
    // Reached after a failure too, so the next setOption tries to load again.
    loading = false
  }

  function drawWaiting(drawing: ChartEngine): void {
    const element = hostElement()
    // Without an element the drawing stays in waiting.
    if (!waiting || !element) return
    const { chartCtx, forceNotMerge, resizeFirst } = waiting
    waiting = null
    context = chartCtx
    lastIndex = null
    try {
      // An instance is bound to its element, so a new element needs a new chart even when merging
      // is allowed.
      if (forceNotMerge || open?.element !== element) {
        close()
        open = openChart(drawing, element)
      }
      if (resizeFirst) fit()
      if (open) draw(open)
    } catch (error) {
      console.warn(`[chartR/${hostId}] setOption failed`, error)
    }
  }

  function openChart({ init: make }: ChartEngine, element: HTMLElement): OpenChart {
    const { clientWidth: width, clientHeight: height } = element
    const hidden = !width || !height
    // A hidden element measures 0; the chart then starts at 300 by 160 and the observer fits it
    // once it has a size.
    const echarts = make(element, null, { renderer: 'canvas', ...(hidden && { width: width || 300, height: height || 160 }) })
    const sizes = new ResizeObserver(fit)
    sizes.observe(element)
    const listening = new AbortController()
    // One abort removes all three listeners, including the one on document, which would outlive
    // the element.
    const { signal } = listening
    element.addEventListener('pointerdown', touch, { signal })
    element.addEventListener('pointermove', touch, { signal })
    // The system may have dropped the picture of a page in the background.
    document.addEventListener('visibilitychange', () => document.hidden || echarts.getZr().refresh(), { signal })
    return {
      element,
      echarts,
      marker: new PlaceMarker(element),
      end() {
        sizes.disconnect()
        listening.abort()
        echarts.dispose()
      },
    }
  }

  function draw({ element, echarts, marker }: OpenChart): void {
    if (!context) return
    const size = { width: echarts.getWidth(), height: echarts.getHeight() }
    const key = chart.pictureKey?.(context) ?? ''
    // An empty key never counts as equal, so a kind without keys is drawn each time.
    if (!key || key !== picture) {
      const option = chart.buildOption(context, size)
      // The old picture stays, with its key and its marker.
      if (!option) return
      // Series that the new option lacks are removed; a plain merge would leave them standing.
      echarts.setOption(option, { replaceMerge: ['series'] })
      picture = key
      // A finger that reads the chart must not scroll the page; the others let it.
      element.style.touchAction = option.grid ? 'none' : ''
    }
    // Must follow setOption, because the pixels are those of the grid just laid out.
    const place = chart.placeOf?.(context, size, (point) => echarts.convertToPixel('grid', point))
    if (place) marker.show(place)
  }

  function fit(): void {
    if (!open) return
    const { element, echarts } = open
    const { clientWidth: width, clientHeight: height } = element
    // Hiding the element keeps the last size. The observer's first call usually ends here as well,
    // as the size is the one just used.
    if (!width || !height || (width === echarts.getWidth() && height === echarts.getHeight())) return
    echarts.resize({ width, height })
    draw(open)
  }

  function touch({ buttons, clientX, clientY }: PointerEvent): void {
    // No buttons means a mouse merely passing over.
    if (!open || !context || !buttons) return
    const { left, top } = open.element.getBoundingClientRect()
    const xIndex = indexAt(open.echarts, [clientX - left, clientY - top])
    // Dragging within one ply reports once. With 12 marked, a tap on 12 is silent; going to 13
    // reports, and so does coming back to 12.
    if (xIndex === null || xIndex === (lastIndex ?? chart.markedIndex?.(context))) return
    lastIndex = xIndex
    const nodeId = chart.nodeAt?.(context, xIndex)
    const hit: ChartHit = nodeId === undefined ? { xIndex } : { xIndex, nodeId }
    view.call(onHitMethod, hit)
  }

  function close(): void {
    open?.end()
    open = null
    // A new instance is blank, so an old key must not make draw skip its options.
    picture = ''
  }

  function tearDown(): void {
    close()
    waiting = null
  }

  function dispose(): void {
    tearDown()
    lastSeq = 0
    context = null
  }

  return { handle, dispose }
}

function isChartCommand<Context>(value: unknown): value is ChartCommand<Context> {
  return typeof value === 'object' && value !== null && 'seq' in value && 'action' in value
}

function indexAt(echarts: ECharts, point: [number, number]): number | null {
  if (!echarts.containPixel('grid', point)) return null
  const [x] = echarts.convertFromPixel({ seriesIndex: 0 }, point)
  // Rounds to the nearest ply: 2.6 is 3. Left of the start, as at -0.3, there is no place.
  return x >= 0 ? Math.round(x) : null
}

async function loadEngine(): Promise<ChartEngine> {
  // Up to three attempts, with pauses of 250 and 1000 between them. An error of the last one
  // reaches start, which logs it.
  for (const delay of [250, 1000]) {
    try {
      return await loadVendorScript<ChartEngine>('chart-engine.js')
    } catch {
      await pause(systemClock, delay)
    }
  }
  return loadVendorScript<ChartEngine>('chart-engine.js')
}
