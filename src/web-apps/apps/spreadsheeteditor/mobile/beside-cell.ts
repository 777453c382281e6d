/** Places the help for formulas, and the message of a cell, beside the cell. */
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import type { PixelArea } from '../../../../engine/cell/view/text/drawing-context'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import { editingArea } from '../../common/mobile/utils/editing-area'
import { listenToSpreadsheet } from './controller/spreadsheet'

/** Greatest height of the help, in layout pixels. */
const greatestHeight = 200
/** Distance between the help and the cell, in layout pixels, so that the frame of the cell stays visible. */
const gap = 3

/** Vertical position of a cell, in layout pixels from the top of the editing area. */
export type CellEdges = Pick<PixelArea, 'top' | 'bottom'>

interface Place {
  readonly top: number
  readonly height: number
}

/**
 * Returns where an element with the height `wantedHeight` is shown in an area: below the cell, or above it if it
 * doesn't fit below and there is more room above. If `isAtEnd` is true or no cell is given, the element stays at the
 * end of the area unless it would cover the cell.
 */
export function placeBeside(
  cell: CellEdges | undefined,
  areaHeight: number,
  wantedHeight: number,
  isAtEnd: boolean,
): Place {
  const [above, below] = cell ? [cell.top - gap, areaHeight - cell.bottom - gap] : [0, areaHeight]
  const isBelow = below >= Math.min(wantedHeight, greatestHeight) || below >= above
  const height = Math.max(0, Math.min(wantedHeight, greatestHeight, isBelow ? below : above))
  if (!cell || (isBelow && isAtEnd)) return { top: areaHeight - height, height }
  return { top: isBelow ? cell.bottom + gap : above - height, height }
}

function inArea(cell: CellEdges | undefined, area: HTMLElement): CellEdges | undefined {
  return cell && cell.bottom > 0 && cell.top < area.clientHeight ? cell : undefined
}

/** Returns the height of the editing area that is not covered by a soft keyboard, in layout pixels. */
function shownHeight(area: HTMLElement): number {
  const { top, height } = area.getBoundingClientRect()
  const { visualViewport: shown } = window
  return shown ? Math.min(height, shown.offsetTop + shown.height - top) : height
}

/**
 * Returns a ref for an element below the editing area, which is then moved over the sheet. A list is placed beside the
 * edited cell; other elements stay at the end of the area. `selected` is the cell that must stay visible while none is
 * edited.
 */
export function usePlaceBesideCell(services: ApplicationServices, isList: boolean, selected?: CellEdges) {
  const element = useRef<HTMLDivElement>(null)
  const cell = useRef<PixelArea>(undefined)
  const place = useEffectEvent(() => {
    const area = editingArea()
    const { current: help } = element
    if (!area || !help) return
    const { style } = help
    style.height = 'auto'
    const { top, height } = placeBeside(
      cell.current ?? inArea(selected, area),
      shownHeight(area),
      help.offsetHeight,
      !isList,
    )
    style.top = `${top - area.clientHeight}px`
    style.height = `${height}px`
  })
  useLayoutEffect(() => place())
  useEffect(() => {
    const cellMoved = (area: PixelArea | undefined): void => {
      cell.current = area
      place()
    }
    const stopListening = listenToSpreadsheet(services, { zyl_onCellEditorPlaced: cellMoved })
    const follow = (): void => place()
    const { visualViewport } = window
    for (const event of ['resize', 'scroll']) visualViewport?.addEventListener(event, follow)
    return () => {
      stopListening()
      for (const event of ['resize', 'scroll']) visualViewport?.removeEventListener(event, follow)
    }
  }, [services])
  return element
}
