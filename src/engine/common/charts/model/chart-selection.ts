import type { CBlockContainer } from '../../../word/blocks/block-container'
import { removeSelection, selectAll } from '../../../word/blocks/container-selection'
import { getSelectionState, setSelectionState } from '../../../word/blocks/container-states'
import type { SelectionState } from '../../../word/text/block-element'
import type { InnerSelection } from '../../drawing/objects/inner-selection'
import type { EditedLook } from '../../drawing/objects/shape/edited-look'
import type { FillBox } from '../../graphics/renderer-base'
import { lookOfPart } from '../styles/part-look'
import type { CChartDrawing } from './chart-drawing'
import { createShownText } from './text/chart-text'
import { textPartsOf } from './chart-walks'
import { formatText } from './text/format-text'
import { makeRichText } from './text/part-text'
import { ChartAxis, axisFields } from './parts/axes'
import { CChartModel, chartModelFields } from './parts/chart-model'
import { lookFieldsOf, type ChartPart } from './parts/chart-part'
import { CDataLabel, dataLabelFields } from './parts/data-labels'
import { CExtendedAxis, extendedAxisFields } from './parts/extended-parts'
import { CChartLegend } from './parts/legend'
import { ChartTextPart } from './parts/text-part'
import { CChartTrendline, trendlineFields } from './parts/trendline'

interface SelectionInChart {
  readonly part: ChartPart | undefined
  readonly pointIndex: number | undefined
  /** Selection in the text of the part, if it is being edited. */
  readonly text: SelectionState | undefined
}

/** Selected part of a chart: a title, a label, the legend, an axis, a series or one of its points. */
export class ChartSelection implements InnerSelection {
  private readonly chart: CChartDrawing
  private chosen: ChartPart | undefined = undefined
  /** Selected point of the series. Undefined if the whole series or another part is selected. */
  pointIndex: number | undefined = undefined
  /** Whether the text of the part is being edited. */
  isEditing = false

  constructor(chart: CChartDrawing) {
    this.chart = chart
  }

  /** The selected part. Undefined if there is none, or if it is no longer in the chart. */
  get part(): ChartPart | undefined {
    return this.chosen?.drawing === this.chart ? this.chosen : undefined
  }

  set part(part: ChartPart | undefined) {
    this.chosen = part
  }

  /** Whether a part is selected that can't be removed, such as a series or an axis. */
  get isFixed(): boolean {
    const { part } = this
    return part !== undefined && !(part instanceof ChartTextPart || part instanceof CChartLegend)
  }

  get frames(): readonly FillBox[] {
    const { chart, isEditing, part, pointIndex: index } = this
    if (isEditing || !part) return []
    if (part instanceof ChartTextPart) return part.text ? [part.text] : []
    if (part instanceof CChartLegend) return part.box ? [part.box] : []
    return chart.renderer.getFrames?.({ part, index }) ?? []
  }

  get look(): EditedLook | undefined {
    return this.part && lookOfPart(this.part, this.pointIndex)
  }

  getText(): CBlockContainer | undefined {
    return this.isEditing && this.part instanceof ChartTextPart ? this.part.editedText : undefined
  }

  editText(): CBlockContainer | undefined {
    if (!(this.part instanceof ChartTextPart)) return undefined
    const text = makeRichText(this.part)
    // All text is selected, so that typing replaces it.
    if (text && !this.isEditing) selectAll(text)
    this.isEditing = text !== undefined
    return text
  }

  createSample(): CBlockContainer | undefined {
    const { chart, part } = this
    const { txPr } = part ? lookFieldsOf(part) : {}
    if (part && !txPr) return undefined
    return createShownText(chart, 'a', part && txPr?.get(part))
  }

  formatText(change: (text: CBlockContainer) => void): boolean {
    if (this.isEditing) return false
    formatText(this.part ?? this.chart, change)
    return true
  }

  clear(keepsText: boolean): void {
    const text = this.getText()
    if (text && !keepsText) removeSelection(text)
    if (this.chosen instanceof ChartTextPart) this.chosen.draft = undefined
    this.chosen = undefined
    this.pointIndex = undefined
    this.isEditing = false
  }

  removeSelected(): boolean {
    const { isEditing, part } = this
    // If the title that is being edited no longer exists, deleting letters must not remove the whole chart.
    if (!part) return isEditing
    if (removePart(part)) this.clear(false)
    return true
  }

  getState(): SelectionInChart {
    const text = this.getText()
    return { part: this.part, pointIndex: this.pointIndex, text: text && getSelectionState(text) }
  }

  setState(state: unknown): void {
    this.clear(true)
    if (!isSelectionInChart(state) || state.part?.drawing !== this.chart) return
    this.part = state.part
    this.pointIndex = state.pointIndex
    // The text may no longer exist, because an undo can have removed it.
    if (!state.text || !(state.part instanceof ChartTextPart) || !state.part.editedText) return
    this.isEditing = true
    setSelectionState(state.part.editedText, state.text)
  }
}

function isSelectionInChart(state: unknown): state is SelectionInChart {
  return typeof state === 'object' && state !== null && 'part' in state && 'text' in state
}

/** Removes a part of a chart. Returns false for parts that can't be removed. */
function removePart(part: ChartPart): boolean {
  const { parent } = part
  if (parent instanceof CChartModel) {
    if (part instanceof CChartLegend) chartModelFields.legend.set(parent, undefined)
    else {
      chartModelFields.title.set(parent, undefined)
      chartModelFields.autoTitleDeleted.set(parent, true)
    }
  } else if (parent instanceof ChartAxis) axisFields.title.set(parent, undefined)
  else if (parent instanceof CExtendedAxis) extendedAxisFields.title.set(parent, undefined)
  else if (parent instanceof CChartTrendline) {
    trendlineFields.trendlineLbl.set(parent, undefined)
    trendlineFields.dispEq.set(parent, false)
    trendlineFields.dispRSqr.set(parent, false)
  } else if (part instanceof CDataLabel) dataLabelFields.delete.set(part, true)
  else return false
  return true
}

/**
 * Returns the title, label or legend at a point of the chart, or undefined if there is none. `x` and `y` are in mm. The
 * legend comes first, then the texts from front to back.
 */
export function findPartAt(chart: CChartDrawing, x: number, y: number): ChartPart | undefined {
  const { legend } = chart.chart?.props ?? {}
  const { box } = legend ?? {}
  if (box && x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height) return legend
  return textPartsOf(chart).findLast(({ text }) => text?.contains(x, y))
}
