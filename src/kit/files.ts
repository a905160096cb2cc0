interface Wanted {
  /** Kinds, as a file input knows them. */
  accept?: string
  multiple?: boolean
  /** Takes a picture with this camera. */
  capture?: string
}

/** Lets the user choose files; [] when he doesn't. Browsers allow it only in answer to a touch. */
export function pickFiles(wanted: Wanted = {}): Promise<File[]> {
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', ...wanted })
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]))
    input.addEventListener('cancel', () => resolve([]))
    input.click()
  })
}
