import { expect, it } from 'vitest'
import { isAllowedWebUrl } from './web-url'

const hosts = ['site.example', 'qq.example']

it.each([
  'https://site.example',
  ' HTTPS://user:word@Site.Example:8443/a?b=1 ',
  'http://www.qq.example#x',
])('shows %s', (url) => expect(isAllowedWebUrl(url, hosts)).toBe(true))

it.each([
  'https://mysite.example/',
  'https://site.example.evil.test/',
  'https://evil.test/?site.example',
  'https://site.example@evil.test/',
  'https://evil.test\\@site.example/',
  'https://evil.test\\.site.example/',
  'https://[::1]/',
  'https:///site.example/',
  '//site.example/',
  'javascript://site.example/%0aalert(1)',
  'site.example',
  '',
  null,
])('refuses %s', (url) => expect(isAllowedWebUrl(url, hosts)).toBe(false))
