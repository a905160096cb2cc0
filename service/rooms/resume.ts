import type { Service } from '../service'

/** Takes up the games where a service that was stopped, or killed, has left them. */
export function resumeRooms({ bots, games, heartbeat, missedEndings, rooms }: Service): void {
  bots.register()
  rooms.resume()
  const stoppedAt = heartbeat.last()
  games.resume(stoppedAt)
  missedEndings.resume(stoppedAt)
  for (const { id } of rooms.all()) rooms.noteChange(id)
}
