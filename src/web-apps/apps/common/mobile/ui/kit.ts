/** The screens kit, which moves panels, dialogs and the colour wheel. Only the modules of this folder know it. */

import type { screensKit } from './screens-kit'

type Kit = ReturnType<typeof screensKit>

let started: Kit | undefined

/** Fetched and started for the first panel or dialog: the document shows sooner without it. */
export async function startKit(): Promise<Kit> {
  const { screensKit } = await import('./screens-kit')
  return (started = screensKit())
}

export const isKitStarted = () => started !== undefined

/** For what stands in a panel. */
export function kit(): Kit {
  if (!started) throw new Error('The screens kit has not been started')
  return started
}
