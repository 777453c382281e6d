/** Menu of a filter button, notices, and the offer to undo the growth of a table. */
import { lazy, Suspense, useEffect, useState } from 'react'
import type { AutoFilterDialogOptions } from '../../../../../../engine/cell/model/filters/filter-dialog-values'
import type { AutoCorrectOption } from '../../../../../../engine/cell/view/book/auto-correct-options'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Panel } from '../../../../common/mobile/ui/panels'
import { spreadsheetOf } from '../../controller/spreadsheet'
import './filter.css'

declare module '../../../../common/mobile/services/contracts' {
  interface NotificationArguments {
    openFilterMenu: [options: AutoFilterDialogOptions]
    /**
     * Reports how many rows a filter shows. Without arguments, reports that the earlier numbers may no longer be true.
     */
    rowsFiltered: [shown?: number, all?: number]
    /** Reports a formula that keeps a value which may be out of date. */
    formulaKept: [cell: string]
    /** Reports that only some of the matches were replaced. */
    replacedInPart: [found: number, replaced: number]
    /** Offers to undo or redo the growth of a table. Undefined removes the offer. */
    offerAutoCorrect: [option: AutoCorrectOption | undefined]
  }
}

export const FILTER_TARGET_ID = 'filter-menu-target'

/** Loaded on demand, because the pages use filter classes of the engine, which are loaded with the first workbook. */
const FilterPages = lazy(() => import('./value-list-page'))

export function FilterMenu() {
  const { notifications } = useServices()
  const [options, setOptions] = useState<AutoFilterDialogOptions>()
  const [isOpen, setIsOpen] = useState(false)
  useEffect(() => {
    const open = (dialogOptions: AutoFilterDialogOptions) => {
      setOptions(dialogOptions)
      setIsOpen(true)
    }
    notifications.on('openFilterMenu', open)
    return () => notifications.off('openFilterMenu', open)
  }, [notifications])
  const close = () => setIsOpen(false)
  return (
    <Panel
      isOpen={isOpen}
      onClose={close}
      target={`#${FILTER_TARGET_ID}`}
      phoneKind="sheet"
      phoneClass="filter-sheet"
      tabletId="filter-popover"
    >
      {options && (
        <Suspense>
          <FilterPages key={`${options.displayName} ${options.cellId}`} options={options} onClose={close} />
        </Suspense>
      )}
    </Panel>
  )
}

/** Time for which a notice is shown, in ms. */
const noticeTime = 3000
/** Time for which the notice about formulas and the offer to undo the growth of a table are shown, in ms. */
const longNoticeTime = 8000

/**
 * Shows how many rows a filter has left and how many matches were replaced. Warns once if a formula may be out of date.
 */
export function SheetNotice() {
  const { notifications, translation } = useServices()
  const [text, setText] = useState<string>()
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let isWarned = false
    let isAboutRows = false
    const show = (sentence: string | undefined, time: number) => {
      isAboutRows = false
      setText(sentence)
      clearTimeout(timer)
      timer = setTimeout(() => setText(undefined), time)
    }
    const tellCounts = (name: string, part: number, all: number) =>
      show(translation.t(name).replace('{0}', String(part)).replace('{1}', String(all)), noticeTime)
    const tellRows = (shown?: number, all?: number) => {
      if (shown !== undefined && all !== undefined) {
        tellCounts('Filter.textRowsLeft', shown, all)
        isAboutRows = true
      } else if (isAboutRows) {
        show(undefined, 0)
      }
    }
    const tellReplaced = (found: number, replaced: number) => tellCounts('Filter.textReplacedInPart', replaced, found)
    const warn = (cell: string) => {
      if (!isWarned) show(translation.t('Filter.textFormulaKept').replace('{0}', cell), longNoticeTime)
      isWarned = true
    }
    notifications.on('rowsFiltered', tellRows)
    notifications.on('replacedInPart', tellReplaced)
    notifications.on('formulaKept', warn)
    return () => {
      notifications.off('rowsFiltered', tellRows)
      notifications.off('replacedInPart', tellReplaced)
      notifications.off('formulaKept', warn)
      clearTimeout(timer)
    }
  }, [notifications, translation])
  return (
    <div className="filter-notice" role="status">
      {text !== undefined && <span>{text}</span>}
    </div>
  )
}

const offerTexts = { undoTableExpansion: 'Filter.textUndoGrowth', redoTableExpansion: 'Filter.textRedoGrowth' } as const

export function GrowthOffer() {
  const services = useServices()
  const { notifications, translation } = services
  const [option, setOption] = useState<AutoCorrectOption>()
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const offer = (offered: AutoCorrectOption | undefined) => {
      setOption(offered)
      clearTimeout(timer)
      timer = setTimeout(() => setOption(undefined), longNoticeTime)
    }
    notifications.on('offerAutoCorrect', offer)
    return () => {
      notifications.off('offerAutoCorrect', offer)
      clearTimeout(timer)
    }
  }, [notifications])
  if (!option) return null
  return (
    <div className="filter-notice">
      <button type="button" onClick={() => spreadsheetOf(services)?.zyl_applyAutoCorrectOption(option)}>
        {translation.t(offerTexts[option])}
      </button>
    </div>
  )
}
