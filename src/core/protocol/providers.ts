/*
 * The provider list yields the type, and the labels' keys serve the runtime check.
 */
import { isKeyOf } from '../json'

/** The companies whose accounts people sign in with. */
export const providerNames = ['weixin', 'qq', 'apple', 'huawei'] as const

export type ProviderName = (typeof providerNames)[number]

/**
 * A listed name without a label here doesn't compile.
 */
export const providerLabels: Readonly<Record<ProviderName, string>> = { weixin: '微信', qq: 'QQ', apple: 'Apple', huawei: '华为' }

export function isProvider(name: unknown): name is ProviderName {
  return isKeyOf(providerLabels, name)
}
