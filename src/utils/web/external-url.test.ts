import { expect, it } from 'vitest'
import { allowedAddress } from './external-url'

const hosts = ['chat.example']

it.each([
  ['https://site.example/a?b=1#c', 'https://site.example/a?b=1#c'],
  ['market://details?id=a.b', 'market://details?id=a.b'],
  ['http://Chat.Example:8080/x', 'https://chat.example:8080/x'],
  [' http://chat.example ', 'https://chat.example'],
])('opens %s', (url, address) => expect(allowedAddress(url, hosts)).toBe(address))

it.each([
  'http://site.example/', 'http://chat.example.evil.test/', 'https://a@site.example/', 'https://[::1]/', 'https://site.example:0/',
  'https://site.example:70000/', 'https://site.example:80:90/', 'https://site.example/a b', 'https://site.example\\@x', 'javascript://site.example/%0aalert(1)',
  'https:///site.example', 'site.example', '', null,
])('refuses %s', (url) => expect(allowedAddress(url, hosts)).toBe(''))
