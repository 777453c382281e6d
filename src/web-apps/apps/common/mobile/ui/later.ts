import { useEffect, useEffectEvent, useState } from 'react'
import { c_oZylAsyncActionType } from '../../../../../engine/common/base/constants/async-actions'
import type { Notifications } from '../services/contracts'
import { useServices } from '../services/services-context'

/**
 * Loads something that a screen needs but the start of the page didn't. Returns undefined until it is loaded. If that
 * fails, the user is told, and the next request tries again. `giveUp` is called if loading fails or the user cancels
 * it.
 */
export function useLater<Value>(load: () => Promise<Value>, isWanted: boolean, giveUp: () => void): Value | undefined {
  const { openPanels, notifications } = useServices()
  const [loaded, setLoaded] = useState<Value>()
  const close = useEffectEvent(giveUp)
  useEffect(() => {
    if (!isWanted || loaded !== undefined) return undefined
    let isStillWanted = true
    const leave = openPanels.add(() => close())
    const stopWaiting = beginWaiting(notifications)
    load().then(
      value => isStillWanted && setLoaded(() => value),
      () => isStillWanted && close(),
    )
    return () => {
      isStillWanted = false
      stopWaiting()
      leave()
    }
  }, [load, isWanted, loaded, openPanels, notifications])
  return loaded
}

/** Time in ms after which the user sees that a screen is loading. */
const patience = 400
/** Id of the long action that is shown while a screen loads. It differs from all ids of the engine's actions. */
const LOADING_SCREEN = -2

function beginWaiting(notifications: Notifications): () => void {
  const action = [c_oZylAsyncActionType.BlockInteraction, LOADING_SCREEN] as const
  let isShown = false
  const timer = setTimeout(() => {
    isShown = true
    notifications.trigger('preloader:beginAction', ...action)
  }, patience)
  return () => {
    clearTimeout(timer)
    if (isShown) notifications.trigger('preloader:endAction', ...action)
  }
}
