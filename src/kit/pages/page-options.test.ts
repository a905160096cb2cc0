import { expect, it } from 'vitest'
import { definePage, pageMixin } from './page-options'

interface Clock {
  now: number
  readonly late: boolean
  tick(step: number): void
}
interface Whole extends Clock {
  title: string
}

/** The type check is the test: each line marked as an error must be one. */
it('takes exactly what a feature says it brings', () => {
  const data = () => ({ now: 0 })
  const late = () => true
  const tick = () => {}
  const whole = pageMixin<Whole, Clock>({
    data,
    computed: {
      late() {
        // @ts-expect-error -- a computed value cannot be written
        this.late = false
        return this.now > this.title.length
      },
    },
    methods: {
      tick(step) {
        this.now += step
      },
    },
  })
  // @ts-expect-error -- the method is missing
  pageMixin<Whole, Clock>({ data, computed: { late } })
  // @ts-expect-error -- one method too many
  pageMixin<Whole, Clock>({ data, computed: { late }, methods: { tick, tock() {} } })
  // @ts-expect-error -- the field is of another type
  pageMixin<Whole, Clock>({ data: () => ({ now: '' }), computed: { late }, methods: { tick } })
  // @ts-expect-error -- a computed value is no data
  pageMixin<Whole, Clock>({ data: () => ({ now: 0, late: true }), methods: { tick } })
  // @ts-expect-error -- a misspelt page event
  pageMixin<Whole>({ onShown() {} })
  // @ts-expect-error -- there is no such field to watch
  pageMixin<Whole>({ watch: { later() {} } })

  const page = definePage<Whole, { title: string }>({ mixins: [whole], data: () => ({ title: '' }) })
  const view = (): InstanceType<typeof page> => new page()
  // @ts-expect-error -- the page has no such member
  const unknown = () => view().tock
  expect([page, unknown]).toHaveLength(2)
})
