import { useEffect } from 'react'
import { hasCommands } from '../services/has-commands'
import { useServices } from '../services/services-context'
import { editingArea } from '../utils/editing-area'

/** Of editors that can show what is selected beside a panel. */
interface CoveredDocument {
  zyl_setCoveredHeight(height: number): void
}

/** A turned phone shows too little beside a panel to scroll for it. */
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
      const { top, bottom } = area.getBoundingClientRect()
      const sheetTop = window.innerHeight - sheet.offsetHeight
      editor.zyl_setCoveredHeight(sheetTop - top >= leastOpenHeight ? bottom - sheetTop : 0)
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
