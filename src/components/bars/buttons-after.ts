/** The same buttons: each does `first` before its own. */
export function buttonsAfter<Button extends { run(): void }>(first: () => void, buttons: readonly Button[]): Button[] {
  return buttons.map((button) => ({
    ...button,
    run() {
      first()
      button.run()
    },
  }))
}
