import { useEffect, useState } from 'react'
import { useServices } from '../services/services-context'

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** The document has been scrolled; the offset counts from its top, in layout pixels. */
    zyl_onScroll: [offset: number]
    /** The document can be scrolled so far, in layout pixels: it or its view has another size. */
    zyl_onScrollRangeChanged: [range: number]
  }
}

/** The bar makes room while the user reads on, and comes back when he turns round. Answers whether it is hidden. */
export function useBarHiding(): boolean {
  const { notifications, editorApi, mainPanels } = useServices()
  const [isHidden, setIsHidden] = useState(false)
  useEffect(() => {
    const scroll = new BarScroll()
    const height = () => document.getElementById('editor-navbar')?.offsetHeight ?? 0
    const move = (movement: 'hide' | 'show' | undefined) => {
      if (!movement) return
      const hides = movement === 'hide'
      if (hides) mainPanels.closeOptions('fab')
      else mainPanels.openOptions('fab')
      setIsHidden(hides)
      editorApi.get()?.SetMobileTopOffset(undefined, hides ? 0 : height())
    }
    const scrolled = (offset: number) => {
      if (!mainPanels.isOpen('search') && height() > 0) move(scroll.scrolled(offset, height()))
    }
    const resized = (range: number) => move(scroll.resized(range))
    const listen = () => {
      editorApi.get()?.zyl_registerCallback('zyl_onScroll', scrolled)
      editorApi.get()?.zyl_registerCallback('zyl_onScrollRangeChanged', resized)
      editorApi.get()?.SetMobileTopOffset(undefined, height())
    }
    if (editorApi.get()) listen()
    else notifications.on('engineCreated', listen)
    return () => {
      notifications.off('engineCreated', listen)
      editorApi.get()?.zyl_unregisterCallback('zyl_onScroll', scrolled)
      editorApi.get()?.zyl_unregisterCallback('zyl_onScrollRangeChanged', resized)
    }
  }, [notifications, editorApi, mainPanels])
  return isHidden
}

/** Says whether the bar hides or comes back while the document scrolls. It never hides where scrolling can't bring it back. */
export class BarScroll {
  private previous = 0
  private isHidden = false
  /** How far the document can be scrolled in the room that it has now. */
  private range = Infinity

  /**
   * `offset` counts from the top of the document; while a finger pulls it down further, and it goes back, it is below 0.
   * `barHeight` is the room that the document gets when the bar hides.
   */
  scrolled(offset: number, barHeight: number): 'hide' | 'show' | undefined {
    const { previous } = this
    this.previous = offset
    if (offset === 0) return undefined
    const hides = offset > 0 && offset > previous
    if (hides && !this.isHidden && this.range <= barHeight) return undefined
    this.isHidden = hides
    return hides ? 'hide' : 'show'
  }

  /** The document or its room has another size. */
  resized(range: number): 'show' | undefined {
    this.range = range
    if (range > 0 || !this.isHidden) return undefined
    this.isHidden = false
    return 'show'
  }
}
