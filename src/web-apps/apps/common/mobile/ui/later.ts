import { useEffect, useEffectEvent, useState } from 'react'
import { useServices } from '../services/services-context'

/**
 * What a screen needs and the start of the page did without; undefined until it is there. Whoever wants it gives up when it
 * cannot be fetched, which the user reads; the next wish tries again.
 * @param load always the same function
 */
export function useLater<Value>(load: () => Promise<Value>, isWanted: boolean, giveUp: () => void): Value | undefined {
  const { openPanels } = useServices()
  const [loaded, setLoaded] = useState<Value>()
  const close = useEffectEvent(giveUp)
  useEffect(() => {
    if (!isWanted || loaded !== undefined) return undefined
    let isStillWanted = true
    const leave = openPanels.add(() => close())
    load().then(
      value => isStillWanted && setLoaded(() => value),
      () => isStillWanted && close(),
    )
    return () => {
      isStillWanted = false
      leave()
    }
  }, [load, isWanted, loaded, openPanels])
  return loaded
}
