// The browser remembers for ever that a module didn't come, also one that the wanted module imports. So its files are
// fetched first, which can be tried again, and it is imported only when all of them are here.

const arrived = new Map<string, Promise<void>>()
/** Those of all pages stand in the document. */
let areStylesHere = false

/** The line is gone: what was asked for may come the next time. */
export class NoAnswer extends Error {}

/** Imports a part of the app; `files` are all that it needs, as the build lists them. */
export async function importPart<Part>(run: () => Promise<Part>, files: readonly string[] = []): Promise<Part> {
  const missing = areStylesHere ? files.filter((file) => !isStyles(file)) : files
  await Promise.all(missing.map(need))
  try {
    const [part] = await Promise.all([run(), ...missing.filter(isStyles).map(addStyles)])
    return part
  } catch (error) {
    window.dispatchEvent(Object.assign(new Event('vite:preloadError'), { payload: error }))
    throw error
  }
}

function need(file: string): Promise<void> {
  const url = import.meta.env.BASE_URL + file
  const known = arrived.get(url)
  if (known) return known
  const arrival = fetchOnce(url)
  arrived.set(url, arrival)
  arrival.catch(() => arrived.delete(url))
  return arrival
}

/** What the page itself names is here already. A file that the service doesn't have any more fails when it is imported. */
async function fetchOnce(url: string): Promise<void> {
  if (document.querySelector(`script[src="${url}"], link[href="${url}"]`)) return
  try {
    const reply = await fetch(url)
    await reply.arrayBuffer()
  } catch (cause) {
    throw new NoAnswer(`no answer for ${url}`, { cause })
  }
}

const isStyles = (file: string): boolean => file.endsWith('.css')

/** They count as soon as they stand in the page. */
function addStyles(file: string): Promise<void> {
  const url = import.meta.env.BASE_URL + file
  return new Promise((resolve, reject) => {
    if (document.querySelector(`link[rel="stylesheet"][href="${url}"], style[data-file="${url}"]`)) return resolve()
    const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href: url })
    link.onload = () => resolve()
    link.onerror = () => {
      link.remove()
      reject(new Error(`Unable to preload CSS for ${url}`))
    }
    document.head.append(link)
  })
}

const atOnce = 4

/**
 * Brings all parts and starts them: from then on pages open without a network, and their first opening takes no longer than
 * the next. It never works beside a page that the user waits for; `rest` comes before each moment's work.
 */
export async function bringPartsAhead(rest: () => Promise<void>): Promise<void> {
  const reply = await fetch(`${import.meta.env.BASE_URL}parts.json`)
  const files: readonly string[] = await reply.json()
  for (let next = 0; next < files.length; next += atOnce) {
    const some = files.slice(next, next + atOnce)
    await Promise.allSettled(arrived.values())
    await Promise.all(some.map((file) => rest().then(() => need(file))))
    for (const file of some) await rest().then(() => begin(file))
  }
}

/** What it needs has begun before. */
async function begin(file: string): Promise<void> {
  if (!isStyles(file)) return void (await import(/* @vite-ignore */ import.meta.env.BASE_URL + file))
  await addStyles(file)
  areStylesHere = true
}
