import { reaction } from 'mobx'
import { useEffect, useState } from 'react'
import { useServices } from '../services/services-context'

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when the document has been scrolled. `offset` is the distance from its top, in layout pixels. */
    zyl_onScroll: [offset: number]
    /**
     * Raised when the size or the place of the document or its view has changed. `range` is the distance, in layout
     * pixels, by which the document can be scrolled. `offset` is its new distance from the top, or undefined while the
     * user scrolls.
     */
    zyl_onScrollRangeChanged: [range: number, offset: number | undefined]
  }
}

/**
 * Hides the toolbar when the user scrolls down, and shows it again when the user scrolls up or begins to draw by hand.
 * Returns whether it is hidden.
 */
export function useBarHiding(): boolean {
  const { notifications, editorApi, mainPanels, stores } = useServices()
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
    const resized = (range: number, offset?: number) => move(scroll.resized(range, offset))
    const stopWatching = reaction(
      () => stores.storeAppOptions.isDrawMode,
      isDrawing => move(scroll.keepBar(isDrawing)),
    )
    const listen = () => {
      editorApi.get()?.zyl_registerCallback('zyl_onScroll', scrolled)
      editorApi.get()?.zyl_registerCallback('zyl_onScrollRangeChanged', resized)
      editorApi.get()?.SetMobileTopOffset(undefined, height())
    }
    if (editorApi.get()) listen()
    else notifications.on('engineCreated', listen)
    return () => {
      stopWatching()
      notifications.off('engineCreated', listen)
      editorApi.get()?.zyl_unregisterCallback('zyl_onScroll', scrolled)
      editorApi.get()?.zyl_unregisterCallback('zyl_onScrollRangeChanged', resized)
    }
  }, [notifications, editorApi, mainPanels, stores])
  return isHidden
}

/**
 * Decides whether the toolbar hides or returns while the document scrolls. It never hides if scrolling can't bring it
 * back.
 */
export class BarScroll {
  private previous = 0
  private isHidden = false
  private isBarKept = false
  /** Distance by which the document can be scrolled at its current size. */
  private range = Infinity

  /**
   * Returns what the toolbar should do, or undefined if it stays as it is.
   * @param distance Distance from the top of the document. It is negative while a finger pulls the document down beyond
   * its top, and while the document moves back.
   * @param barHeight Height that the document gains when the toolbar hides.
   */
  scrolled(distance: number, barHeight: number): 'hide' | 'show' | undefined {
    const { previous } = this
    const offset = this.withinEnd(distance)
    // Scrolling sideways can round the offset.
    if (Math.abs(offset - previous) < 1) return undefined
    this.previous = offset
    if (offset === 0 || this.isBarKept) return undefined
    const hides = offset > 0 && offset > previous
    if (hides && !this.isHidden && this.range <= barHeight) return undefined
    this.isHidden = hides
    return hides ? 'hide' : 'show'
  }

  /** Sets whether the toolbar stays visible while the document scrolls. Returns "show" if it must return for this. */
  keepBar(isKept: boolean): 'show' | undefined {
    this.isBarKept = isKept
    if (!isKept || !this.isHidden) return undefined
    this.isHidden = false
    return 'show'
  }

  /**
   * Sets the distance by which the document can be scrolled now, and the offset at which the user begins to scroll.
   * Returns "show" if the toolbar must return, because nothing can be scrolled any more.
   */
  resized(range: number, offset = this.previous): 'show' | undefined {
    this.range = range
    this.previous = this.withinEnd(offset)
    if (range > 0 || !this.isHidden) return undefined
    this.isHidden = false
    return 'show'
  }

  /** Limits an offset to the end of the document. Otherwise, the bar would return when the document moves back there. */
  private withinEnd(offset: number): number {
    return Math.min(offset, Math.max(0, this.range))
  }
}
