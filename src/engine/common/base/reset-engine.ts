const resets: (() => void)[] = []

/** A module that holds state for the whole page says here how that state is put back to what it was after loading. */
export function onResetEngine(reset: () => void): void {
  resets.push(reset)
}

/** Puts the page's document, history, registry and fonts back to their state after loading. */
export function resetEngine(): void {
  for (const reset of resets) reset()
}
