import type { ECharts, init } from 'echarts/core'
import type { ChartKind } from './chart-kind'
import { PlaceMarker } from './place-marker'

export interface ChartEngine {
  init: typeof init
}

/** A finger on a chart. */
export interface ChartHit {
  /** The place on the x axis; in a score chart the ply. */
  xIndex: number
  /** Beyond the shown line: the node there of the first line that goes on. */
  nodeId?: number
}

/** In a long game several plies lie under a finger. */
const pullPx = 7

interface Canvas {
  echarts: ECharts
  marker: PlaceMarker
}

interface Shown<Data> {
  kind: ChartKind<Data>
  data: Data
}

/** A chart in its element. While that has no size nothing is drawn. */
export class DrawnChart<Data> {
  private readonly engine: ChartEngine
  private readonly element: HTMLElement
  private readonly onHit: (hit: ChartHit) => void
  private readonly sizes = new ResizeObserver(() => this.fit())
  private readonly listening = new AbortController()
  private canvas: Canvas | null = null
  private shown: Shown<Data> | null = null
  private picture: { kind: ChartKind<Data>; key: string | undefined } | null = null
  private lastIndex: number | null = null

  constructor(engine: ChartEngine, element: HTMLElement, onHit: (hit: ChartHit) => void) {
    this.engine = engine
    this.element = element
    this.onHit = onHit
    const { signal } = this.listening
    for (const type of ['pointerdown', 'pointermove'] as const) element.addEventListener(type, (event) => this.touch(event), { signal })
    // The system may have dropped the picture of a page in the background.
    document.addEventListener('visibilitychange', () => document.hidden || this.canvas?.echarts.getZr().refresh(), { signal })
    this.sizes.observe(element)
  }

  show(kind: ChartKind<Data>, data: Data | null): void {
    this.shown = data === null ? null : { kind, data }
    this.lastIndex = null
    if (this.shown) this.fit()
    else this.clear()
  }

  end(): void {
    this.sizes.disconnect()
    this.listening.abort()
    this.clear()
  }

  private clear(): void {
    this.canvas?.echarts.dispose()
    this.canvas = null
    this.picture = null
  }

  private fit(): void {
    const { clientWidth: width, clientHeight: height } = this.element
    if (!this.shown || !width || !height) return
    this.canvas ??= {
      // Letters like those around it.
      echarts: this.engine.init(this.element, { textStyle: { fontFamily: getComputedStyle(this.element).fontFamily } }, { renderer: 'canvas' }),
      marker: new PlaceMarker(this.element),
    }
    const { echarts } = this.canvas
    if (width !== echarts.getWidth() || height !== echarts.getHeight()) echarts.resize({ width, height })
    this.draw(this.shown, this.canvas)
  }

  private draw({ kind, data }: Shown<Data>, { echarts, marker }: Canvas): void {
    const size = { width: echarts.getWidth(), height: echarts.getHeight() }
    const isSameKind = this.picture?.kind === kind
    const key = kind.pictureKey?.(data, size)
    if (!isSameKind || !key || key !== this.picture?.key) {
      const option = kind.buildOption(data, size)
      if (!option) return
      echarts.setOption(option, isSameKind ? { replaceMerge: ['series'] } : { notMerge: true })
      this.picture = { kind, key }
      // A finger that reads the chart must not scroll the page; the others let it.
      this.element.style.touchAction = option.grid ? 'none' : ''
    }
    marker.show(kind.placeOf?.(data, size, (point) => echarts.convertToPixel('grid', point)) ?? null)
  }

  private touch({ buttons, clientX, clientY }: PointerEvent): void {
    if (!this.shown || !this.canvas || !buttons) return
    const { kind, data } = this.shown
    const { left, top } = this.element.getBoundingClientRect()
    const xIndex = indexAt(this.canvas.echarts, [clientX - left, clientY - top], kind.pulls?.(data) ?? [])
    if (xIndex === null || xIndex === (this.lastIndex ?? kind.markedIndex?.(data))) return
    this.lastIndex = xIndex
    const nodeId = kind.nodeAt?.(data, xIndex)
    this.onHit(nodeId === undefined ? { xIndex } : { xIndex, nodeId })
  }
}

function indexAt(echarts: ECharts, point: [number, number], pulls: readonly number[]): number | null {
  if (!echarts.containPixel('grid', point)) return null
  const distanceTo = (index: number) => Math.abs(echarts.convertToPixel('grid', [index, 0])[0] - point[0])
  const nearest = pulls.reduce<number | null>((best, index) => (distanceTo(index) < (best === null ? pullPx : distanceTo(best)) ? index : best), null)
  if (nearest !== null) return nearest
  const [x] = echarts.convertFromPixel({ seriesIndex: 0 }, point)
  return x >= 0 ? Math.round(x) : null
}
