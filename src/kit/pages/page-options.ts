import type { Component, ComponentOptionsMixin, ComponentPublicInstance, Directive } from 'vue'
import type { PageHooks } from './page-hooks'

type Same<A, B> = (<T>() => T extends A ? 1 : 2) extends <T>() => T extends B ? 1 : 2 ? true : false

/** In an interface a function means a method, a readonly field a computed value, a plain field data. */
type Kind<T, K extends keyof T> = T[K] extends (...values: never[]) => unknown
  ? 'methods'
  : Same<Pick<T, K>, Readonly<Pick<T, K>>> extends true
    ? 'computed'
    : 'data'
type Only<T, Wanted> = { [K in keyof T as Kind<T, K> extends Wanted ? K : never]: T[K] }
type Getters<T> = { [K in keyof T]: (() => T[K]) | { get(): T[K]; set(value: T[K]): void } }
type Needs<Name extends string, T, Value = T> = keyof T extends never ? { [N in Name]?: Value } : { [N in Name]: Value }

type Watcher<T> =
  | ((value: T, before: T) => void)
  | { handler(value: T, before: T): void; immediate?: boolean; deep?: boolean; flush?: 'pre' | 'post' | 'sync' }
type Watchers<P> = { [K in keyof P]?: Watcher<P[K]> } & { [path: `${string}.${string}`]: Watcher<unknown> }

/** By name: an `Omit` of Vue's own type, which takes any member, would check nothing. */
interface VueOptions<P> {
  name?: string
  components?: Record<string, Component>
  directives?: Record<string, Directive>
  mixins?: ComponentOptionsMixin[]
  watch?: Watchers<P>
  provide?(): Record<string | symbol, unknown>
  beforeCreate?(): void
  created?(): void
  beforeMount?(): void
  mounted?(): void
  beforeUpdate?(): void
  updated?(): void
  beforeUnmount?(): void
  unmounted?(): void
}

/** `P` is the whole page as `this` sees it, `Brings` what these options must supply, no more and no less. */
export type PageOptions<P, Brings> = PageHooks &
  VueOptions<P> &
  ThisType<P & ComponentPublicInstance> &
  Needs<'data', Only<Brings, 'data'>, () => Only<Brings, 'data'>> &
  Needs<'computed', Getters<Only<Brings, 'computed'>>> &
  Needs<'methods', Only<Brings, 'methods'>>

/** A feature of a page: what it brings is seen by the page and all its other features. */
export function pageMixin<P, Brings = object>(options: PageOptions<P, Brings>): ComponentOptionsMixin
export function pageMixin(options: object): object {
  return options
}

/** A page; the type tells templates what they can use. */
export function definePage<P, Own = object>(options: PageOptions<P, Own>): new () => P & ComponentPublicInstance
export function definePage(options: object): object {
  return options
}
