/** UI kit that moves panels, dialogs and the colour wheel. Only the modules in this folder use it. */

import type { screensKit } from './screens-kit'

type Kit = ReturnType<typeof screensKit>

let started: Kit | undefined

/**
 * Loads and starts the UI kit. This happens with the first panel or dialog, because the document appears sooner without
 * it.
 */
export async function startKit(): Promise<Kit> {
  const { screensKit } = await import('./screens-kit')
  return (started = screensKit())
}

export const isKitStarted = () => started !== undefined

/** Returns the UI kit. Only code inside panels and dialogs can call this, because the kit must have been started. */
export function kit(): Kit {
  if (!started) throw new Error('The screens kit has not been started')
  return started
}
