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

/** Tells the engine how much of the document a sheet covers while it is open. */
export function useCoveredDocument(isOpen: boolean, sheetClass: string): void {
  const { editorApi } = useServices()
  useEffect(() => {
    const editor = editorApi.get()
    const [area, sheet] = [editingArea(), document.querySelector<HTMLElement>(`.sheet-modal.${sheetClass}`)]
    if (!isOpen || !area || !sheet) return undefined
    if (!hasCommands<CoveredDocument>(editor, 'zyl_setCoveredEdges')) return undefined
    const tell = () => {
      const { top, bottom, left, right } = area.getBoundingClientRect()
      const sheetTop = window.innerHeight - sheet.offsetHeight
      const isBeside = sheet.offsetWidth < area.offsetWidth
      // In a right-to-left interface, the sheet is at the left.
      if (isBeside && sheet.offsetLeft > 0) {
        editor.zyl_setCoveredEdges({ ...uncovered, right: right - sheet.offsetLeft })
      } else if (isBeside) editor.zyl_setCoveredEdges({ ...uncovered, left: sheet.offsetWidth - left })
      else
        editor.zyl_setCoveredEdges({ ...uncovered, bottom: sheetTop - top >= leastOpenHeight ? bottom - sheetTop : 0 })
    }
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
