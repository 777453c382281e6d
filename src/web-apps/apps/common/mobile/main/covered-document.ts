import { useEffect } from 'react'
import { hasCommands } from '../services/has-commands'
import { useServices } from '../services/services-context'
import { editingArea } from '../utils/editing-area'

/** Command of editors that can keep the selection visible beside an open panel. */
interface CoveredDocument {
  zyl_setCoveredHeight(height: number, width?: number): void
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
    if (!hasCommands<CoveredDocument>(editor, 'zyl_setCoveredHeight')) return undefined
    const tell = () => {
      const { top, bottom, right } = area.getBoundingClientRect()
      const sheetTop = window.innerHeight - sheet.offsetHeight
      const isBeside = sheet.offsetWidth < area.offsetWidth
      // In a right-to-left interface, the sheet covers the side at which documents begin. Nothing can scroll out from
      // under it there.
      if (isBeside) editor.zyl_setCoveredHeight(0, sheet.offsetLeft > 0 ? right - sheet.offsetLeft : 0)
      else editor.zyl_setCoveredHeight(sheetTop - top >= leastOpenHeight ? bottom - sheetTop : 0)
    }
    // The area also changes when the sheet hides the soft keyboard, and when the phone is turned.
    const observer = new ResizeObserver(tell)
    observer.observe(area)
    observer.observe(sheet)
    return () => {
      observer.disconnect()
      editor.zyl_setCoveredHeight(0)
    }
  }, [editorApi, isOpen, sheetClass])
}
