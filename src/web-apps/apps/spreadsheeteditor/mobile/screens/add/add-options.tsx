/** What the panel for inserting offers, for what is selected at the moment when it opens. */
import { observable, runInAction } from 'mobx'
import { createContext, type ReactNode, useContext, useState } from 'react'
import { c_oZylSelectionType, type SelectionType } from '../../../../../../engine/common/base/constants/selection-type'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { spreadsheetOf } from '../../controller/spreadsheet'

export type AddPanelId = 'function' | 'chart' | 'shape' | 'image' | 'other'

interface AddOptions {
  /** Only these; all of them without it. */
  readonly panels?: readonly AddPanelId[] | undefined
  /** Shows first. */
  readonly tab?: AddPanelId
  /** What the panel points at on a tablet, as a selector. */
  readonly button?: string
}

interface AddContext {
  readonly isAddShapeHyperlink: boolean
  readonly showPanels: readonly AddPanelId[] | undefined
  readonly activeTab: AddPanelId | undefined
}

/** Given by whoever opens the panel. */
const given = observable.box<AddOptions | undefined>(undefined, { deep: false })

export function openAddPanel({ mainPanels }: ApplicationServices, options: AddOptions): void {
  runInAction(() => given.set(options))
  mainPanels.openOptions('add', options.button === undefined ? {} : { button: options.button })
}

/** What the panel asks the command object; the last one comes with drawings. */
interface SelectionQueries {
  zyl_getCellInfo(): { zyl_getLocked(): boolean; zyl_getSelectionType(): SelectionType } | undefined
  zyl_canAddShapeHyperlink?(): boolean
}

/** A locked selection gets no options, not even given ones. */
export function addContextOf(editor: SelectionQueries | undefined, options: AddOptions | undefined): AddContext {
  const info = editor?.zyl_getCellInfo()
  const used = info?.zyl_getLocked() ? undefined : (options ?? optionsOfSelection(info?.zyl_getSelectionType()))
  return {
    isAddShapeHyperlink: editor?.zyl_canAddShapeHyperlink?.() ?? false,
    showPanels: used?.panels,
    activeTab: used?.tab,
  }
}

const { RangeImage, RangeShape, RangeChart, RangeChartText, RangeShapeText } = c_oZylSelectionType
const drawings: ReadonlySet<SelectionType | undefined> = new Set([
  ...[RangeImage, RangeShape, RangeChart, RangeChartText, RangeShapeText],
])

/** A drawing can only be followed by others. */
function optionsOfSelection(type: SelectionType | undefined): AddOptions | undefined {
  return drawings.has(type) ? { panels: ['image', 'shape'] } : undefined
}

const Context = createContext<AddContext | undefined>(undefined)

/** Asks when it appears, which is each time that the panel opens. */
export function AddOptionsProvider({ children }: { readonly children: ReactNode }) {
  const services = useServices()
  const [context] = useState(() => {
    const options = given.get()
    runInAction(() => given.set(undefined))
    return addContextOf(spreadsheetOf(services), options)
  })
  return <Context value={context}>{children}</Context>
}

export function useAddContext(): AddContext {
  const context = useContext(Context)
  if (!context) throw new Error('The screen stands outside of the panel for inserting')
  return context
}
