const resets: (() => void)[] = []

/** Registers a function that restores a module's global state to what it was after loading. `resetEngine` calls it. */
export function onResetEngine(reset: () => void): void {
  resets.push(reset)
}

/** Restores all global state, such as document, history, registry and fonts, to what it was after loading. */
export function resetEngine(): void {
  for (const reset of resets) reset()
}
