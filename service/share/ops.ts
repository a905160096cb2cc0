/*
 * Connects sharing to both ways in: users ask over the socket for words and a link, and browsers
 * open that link under "/s/".
 */
import type { Operations, Service } from '../service'
import { socketOps } from '../wire/registry'
import { landingPage } from './landing-page'

export function shareOperations({ shares }: Service): Operations {
  return {
    socket: socketOps({
      'game.gameHandler.getShare': {
        who: 'user',
        run: ({ uid, address }, body) => ({ shareInfo: shares.info(body, uid, address) }),
      },
    }),
    web: { '/s/': (request) => landingPage(shares, request) },
  }
}
