import { useEffect } from 'react'
import { hasCommands } from '../services/has-commands'
import { useServices } from '../services/services-context'
import { editingArea } from '../utils/editing-area'

/** Of editors that can show what is selected beside a panel. */
interface CoveredDocument {
  zyl_setCoveredHeight(height: number, width?: number): void
}

/** Above a panel that leaves less, there is too little to scroll for. */
const leastOpenHeight = 100

/** Tells the engine how much of the document a sheet hides while it is open. */
export function useCoveredDocument(isOpen: boolean, sheetClass: string): void {
  const { editorApi } = useServices()
  useEffect(() => {
    const editor = editorApi.get()
    const [area, sheet] = [editingArea(), document.querySelector<HTMLElement>(`.sheet-modal.${sheetClass}`)]
    if (!isOpen || !area || !sheet) return undefined
    if (!hasCommands<CoveredDocument>(editor, 'zyl_setCoveredHeight')) return undefined
    const tell = () => {
      const { top, bottom, right } = area.getBoundingClientRect()
      const sheetTop = window.innerHeight - sheet.offsetHeight
      const isBeside = sheet.offsetWidth < area.offsetWidth
      // Where screens run from right to left, it covers the side at which documents begin: nothing can move from there.
      if (isBeside) editor.zyl_setCoveredHeight(0, sheet.offsetLeft > 0 ? right - sheet.offsetLeft : 0)
      else editor.zyl_setCoveredHeight(sheetTop - top >= leastOpenHeight ? bottom - sheetTop : 0)
    }
    // The soft keyboard leaves when the sheet comes, and phones are turned.
    const observer = new ResizeObserver(tell)
    observer.observe(area)
    observer.observe(sheet)
    return () => {
      observer.disconnect()
      editor.zyl_setCoveredHeight(0)
    }
  }, [editorApi, isOpen, sheetClass])
}
