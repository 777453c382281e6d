/** Options of the panel for inserting, which depend on the selection when the panel opens. */
import { observable, runInAction } from 'mobx'
import { createContext, type ReactNode, useContext, useState } from 'react'
import { c_oZylSelectionType, type SelectionType } from '../../../../../../engine/common/base/constants/selection-type'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { spreadsheetOf } from '../../controller/spreadsheet'

export type AddPanelId = 'function' | 'chart' | 'shape' | 'image' | 'other'

interface AddOptions {
  /** Tabs to show. Undefined for all tabs. */
  readonly panels?: readonly AddPanelId[] | undefined
  /** Tab that is shown first. */
  readonly tab?: AddPanelId
  /** Selector of the element to which the panel points on a tablet. */
  readonly button?: string
}

interface AddContext {
  readonly isAddShapeHyperlink: boolean
  readonly showPanels: readonly AddPanelId[] | undefined
  readonly activeTab: AddPanelId | undefined
}

/** Options from the caller of openAddPanel(). They are used once, when the panel opens. */
const callerOptions = observable.box<AddOptions | undefined>(undefined, { deep: false })

export function openAddPanel({ mainPanels }: ApplicationServices, options: AddOptions): void {
  runInAction(() => callerOptions.set(options))
  mainPanels.openOptions('add', options.button === undefined ? {} : { button: options.button })
}

/** Editor commands with which the panel reads the selection. */
interface SelectionQueries {
  zyl_getCellInfo(): { zyl_getLocked(): boolean; zyl_getSelectionType(): SelectionType } | undefined
  /** Missing if the commands for drawings are not registered. */
  zyl_canAddShapeHyperlink?(): boolean
}

/** Returns the context of the panel. If the selection is locked, all tabs are shown, whatever `options` says. */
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
  RangeImage,
  RangeShape,
  RangeChart,
  RangeChartText,
  RangeShapeText,
])

/** Returns options with only the tabs for pictures and shapes if a drawing is selected, and undefined otherwise. */
function optionsOfSelection(type: SelectionType | undefined): AddOptions | undefined {
  return drawings.has(type) ? { panels: ['image', 'shape'] } : undefined
}

const Context = createContext<AddContext | undefined>(undefined)

/**
 * Provides the options of the panel. They are read when the component mounts, which is each time that the panel opens.
 */
export function AddOptionsProvider({ children }: { readonly children: ReactNode }) {
  const services = useServices()
  const [context] = useState(() => {
    const options = callerOptions.get()
    runInAction(() => callerOptions.set(undefined))
    return addContextOf(spreadsheetOf(services), options)
  })
  return <Context value={context}>{children}</Context>
}

export function useAddContext(): AddContext {
  const context = useContext(Context)
  if (!context) throw new Error('The screen stands outside of the panel for inserting')
  return context
}
