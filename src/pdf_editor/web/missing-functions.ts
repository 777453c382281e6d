/** Replacements for functions that the PDF library calls, but that older web views don't have. */

declare global {
  interface PromiseConstructor {
    withResolvers?: typeof promiseWithResolvers
  }
}

/**
 * Returns a promise with the functions that settle it. It must not use anything outside of its own code, because its
 * source text is passed to the library's worker.
 */
export function promiseWithResolvers<Value>() {
  let resolve!: (value: Value | PromiseLike<Value>) => void
  let reject!: (reason?: unknown) => void
  const promise = new Promise<Value>((...functions) => ([resolve, reject] = functions))
  return { promise, resolve, reject }
}

/** Returns a signal that aborts as soon as one of `signals` does, with the same reason. */
export function anyAbortSignal(signals: Iterable<AbortSignal>): AbortSignal {
  const combined = new AbortController()
  for (const signal of signals) {
    if (signal.aborted) {
      combined.abort(signal.reason)
      break
    }
    // Aborting the combined signal also removes this listener.
    signal.addEventListener('abort', () => combined.abort(signal.reason), { signal: combined.signal })
  }
  return combined.signal
}
