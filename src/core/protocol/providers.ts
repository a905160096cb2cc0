/** The companies whose accounts people sign in with, and what they are called. */
export const providerLabels = { weixin: '微信', qq: 'QQ', apple: 'Apple', huawei: '华为' } as const

export type ProviderName = keyof typeof providerLabels

export const providerNames = ['weixin', 'qq', 'apple', 'huawei'] as const satisfies readonly ProviderName[]

export function isProvider(name: unknown): name is ProviderName {
  return typeof name === 'string' && Object.hasOwn(providerLabels, name)
}
