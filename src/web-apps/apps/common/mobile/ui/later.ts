import { useEffect, useEffectEvent, useState } from 'react'
import { c_oZylAsyncActionType } from '../../../../../engine/common/base/constants/async-actions'
import type { Notifications } from '../services/contracts'
import { useServices } from '../services/services-context'

/**
 * What a screen needs and the start of the page did without; undefined until it is there. Whoever wants it gives up when it
 * cannot be fetched, which the user reads; the next wish tries again.
 * @param load always the same function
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

/** In milliseconds. Whoever waits longer after his tap sees that something comes. */
const patience = 400
/** As an id of a long action, beside those of the engine. */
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
