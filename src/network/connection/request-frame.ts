const longestRoute = 255

/**
 * A request as it travels: the id in four characters of one byte each, the route's length in one, the route, and the
 * body as JSON.
 */
export function requestFrame(id: number, route: string, body: unknown): string {
  if (route.length > longestRoute) {
    throw new Error(`pinus route too long (${route.length} > ${longestRoute}): ${route.slice(0, 60)}`)
  }
  const header = [id >>> 24, (id >>> 16) & 255, (id >>> 8) & 255, id & 255, route.length]
  return String.fromCharCode(...header) + route + JSON.stringify(body ?? {})
}
