import { useEffect } from 'react'
import { type CoveredEdges, uncovered } from '../../../../../engine/common/page/covered-edges'
import { hasCommands } from '../services/has-commands'
import { useServices } from '../services/services-context'
import { editingArea } from '../utils/editing-area'

/** Command of editors that can keep the selection visible beside an open panel. */
interface CoveredDocument {
  zyl_setCoveredEdges(edges: CoveredEdges): void
}

/** Smallest visible height of the document above a panel, in pixels, for which the editor scrolls. */
const leastOpenHeight = 100

/** Returns the parts of the editing area that an open sheet covers, or none if the area above it is too low. */
function edgesUnder(sheet: HTMLElement, area: HTMLElement): CoveredEdges {
  const { top, bottom, left, right } = area.getBoundingClientRect()
  if (sheet.offsetWidth < area.offsetWidth) {
    // In a right-to-left interface, the sheet is at the left.
    return sheet.offsetLeft > 0
      ? { ...uncovered, right: right - sheet.offsetLeft }
      : { ...uncovered, left: sheet.offsetWidth - left }
  }
  const sheetTop = window.innerHeight - sheet.offsetHeight
  return sheetTop - top >= leastOpenHeight ? { ...uncovered, bottom: bottom - sheetTop } : uncovered
}

/** Tells the engine which parts of the document a sheet covers while it is open. */
export function useCoveredDocument(isOpen: boolean, sheetClass: string): void {
  const { editorApi } = useServices()
  useEffect(() => {
    const editor = editorApi.get()
    const [area, sheet] = [editingArea(), document.querySelector<HTMLElement>(`.sheet-modal.${sheetClass}`)]
    if (!isOpen || !area || !sheet) return undefined
    if (!hasCommands<CoveredDocument>(editor, 'zyl_setCoveredEdges')) return undefined
    const tell = () => editor.zyl_setCoveredEdges(edgesUnder(sheet, area))
    // The area also changes when the sheet hides the soft keyboard, and when the phone is turned.
    const observer = new ResizeObserver(tell)
    observer.observe(area)
    observer.observe(sheet)
    return () => {
      observer.disconnect()
      editor.zyl_setCoveredEdges(uncovered)
    }
  }, [editorApi, isOpen, sheetClass])
}
