/** Aborts as soon as one of `signals` does, for the same reason. Stands in for `AbortSignal.any` in older web views. */
export function anyAbortSignal(signals: Iterable<AbortSignal>): AbortSignal {
  const combined = new AbortController()
  for (const signal of signals) {
    if (signal.aborted) {
      combined.abort(signal.reason)
      break
    }
    // The combined signal also ends its own listening at the other signals.
    signal.addEventListener('abort', () => combined.abort(signal.reason), { signal: combined.signal })
  }
  return combined.signal
}
