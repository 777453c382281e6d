/** Stand-ins for what the PDF library calls, and older web views don't have. */

declare global {
  interface PromiseConstructor {
    withResolvers?: typeof promiseWithResolvers
  }
}

/** A promise and what settles it. It needs nothing around it: the library's worker gets its text. */
export function promiseWithResolvers<Value>() {
  let resolve!: (value: Value | PromiseLike<Value>) => void
  let reject!: (reason?: unknown) => void
  const promise = new Promise<Value>((...functions) => ([resolve, reject] = functions))
  return { promise, resolve, reject }
}

/** Aborts as soon as one of `signals` does, for the same reason. */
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
