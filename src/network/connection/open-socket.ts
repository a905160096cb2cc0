import { io } from 'socket.io-client'
import type { OpenSocket } from './socket-transport'

/** The connection manager does all reconnecting. */
export const openSocket: OpenSocket = (origin, options) =>
  io(origin, { ...options, forceNew: true, reconnection: false, tryAllTransports: true })
