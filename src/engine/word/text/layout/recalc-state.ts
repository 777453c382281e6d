import { onResetEngine } from '../../../common/base/reset-engine'
import type { LineInterval } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { compiledProps } from '../paragraph/compiled-props'
import type { CParagraphProps } from '../props/paragraph-props'
import { CompatibilityMode } from '../props/text-constants'
import type { CRunElement } from '../run/run-element'
import type { CRunTab } from '../run/simple-elements'
import { CComplexFieldState } from './field-state'
import {
  noEndInfo,
  RecalcResult,
  type CParagraphEndInfo,
  type CParagraphLine,
  type CParagraphRange,
} from './layout-records'
import { isBefore, type LayoutText, type RunPlace, type TextStretch } from './layout-text'

/** Results that a paragraph keeps between layouts to speed up the next one. */
export interface LayoutMemory {
  text: LayoutText
  /**
   * Version of the fonts with which the text was measured. All text is measured again when other fonts have arrived.
   */
  fontsVersion: number
  props: Readonly<CParagraphProps> | undefined
  /** Whether the text has field characters. */
  hasFields: boolean
  /** Whether the text began inside a field at the last layout. */
  wasInField: boolean
  /** The comments, fields and ranges that were open at the start of the paragraph. */
  startInfo: CParagraphEndInfo
  /** Key of the paragraph's spaces and borders, which depend on its neighbours: see `haveEdgesChanged`. */
  edges: string
  /** Number of the layout that made the lines. No two layouts of any paragraph have the same number. */
  layoutNumber: number
  /** Indexes of the first and last line that `recalculateFastRange` has filled most recently. */
  filledLines: { readonly first: number; readonly last: number }
  /** Index of the part with which the current layout continues, or -1 if no layout is unfinished. */
  nextPart: number

  // State of the current layout
  /** The stretches that are measured again or could break elsewhere, in text order. */
  changes: readonly TextStretch[]
  nextChange: number
  /** Lines of the last layout, updated to the current places of their text. */
  oldLines: readonly CParagraphLine[]
  nextOldLine: number
}

/** A tab that has no width yet. The width of a right, centre or decimal tab depends on the text after it. */
export interface CPendingTab {
  kind: 'none' | 'left' | 'right' | 'center' | 'decimal'
  tab: CRunTab | undefined
  /** Start of the tab. */
  x: number
  target: number
  rightLimit: number
  /** Code point of the decimal sign. */
  sign: number | undefined
  /** Start of the first decimal sign after the tab, or undefined if there is none yet. */
  signX: number | undefined
}

export const noPendingTab: Readonly<CPendingTab> = {
  kind: 'none',
  tab: undefined,
  x: 0,
  target: 0,
  rightLimit: 0,
  sign: undefined,
  signX: undefined,
}

/** State that the steps of a layout share. Lengths are in mm on the page. */
export class CParagraphRecalcState {
  // State of the paragraph's part
  paragraph!: CParagraph
  text!: LayoutText
  props!: Readonly<CParagraphProps>
  partIndex = 0
  /** Page index from the document's start. */
  page = 0
  column = 0
  /** Documents up to `CompatibilityMode.LastOlder` follow older layout rules. */
  compatibilityMode: number = CompatibilityMode.Newest
  startInfo: CParagraphEndInfo = noEndInfo
  readonly fields = new CComplexFieldState()

  // State of the line
  result: RecalcResult = RecalcResult.Undecided
  line = 0
  /** Top of each line that was laid out, by line index. */
  readonly lineTops: number[] = []
  notes: CRunElement[] = []
  drawings: CRunElement[] = []
  isBoundToPage = false
  /** Whether anything in the line has a height of its own. */
  hasObjects = false
  intervals: readonly LineInterval[] = []

  // State of the range
  range = 0
  x = 0
  xEnd = 0
  /** Index of the run in which the next range begins. */
  run = 0
  /** Position in `run` where the next range begins. */
  position = 0
  /**
   * The last place where filling has set the width of a tab or a hyphen. If this element moves to the next line after
   * all, that line has to be filled too.
   */
  widthSet: RunPlace = { run: 0, position: 0 }
  readonly pendingTab: CPendingTab = { ...noPendingTab }

  /** Moves to a place in the text. The place after the last element of a run becomes the start of the next run. */
  moveTo({ run, position }: RunPlace): void {
    const { runs } = this.text
    const isAtEnd = position > 0 && position >= (runs[run]?.elements.length ?? 0) && run < runs.length - 1
    this.run = isAtEnd ? run + 1 : run
    this.position = isAtEnd ? 0 : position
  }

  /** Moves to the start of a line. The lines before it must have been laid out. */
  moveToLine(line: number): void {
    const range = line > 0 ? this.paragraph.lines[line - 1]?.ranges.at(-1) : undefined
    this.line = line
    this.moveTo({ run: range?.endRun ?? 0, position: range?.end ?? 0 })
  }

  /** Whether a width was set in text that is left for the next line. */
  get isNextLineTouched(): boolean {
    return !isBefore(this.widthSet, this)
  }

  get followsOlderRules(): boolean {
    return this.compatibilityMode <= CompatibilityMode.LastOlder
  }

  resetForParagraph(paragraph: CParagraph, partIndex: number): void {
    const { parent, parts } = paragraph
    this.paragraph = paragraph
    this.props = compiledProps(paragraph).ParaPr
    this.partIndex = partIndex
    this.page = parts[partIndex]?.page ?? 0
    this.column = parts[partIndex]?.column ?? 0
    this.compatibilityMode = parent?.compatibilityMode ?? CompatibilityMode.Newest
    this.startInfo = partIndex > 0 ? (parts[partIndex - 1]?.endInfo ?? noEndInfo) : startInfoOf(paragraph)
    this.fields.reset(this.startInfo.fields)
    this.lineTops.length = 0
    this.widthSet = { run: -1, position: 0 }
  }

  resetForLine(y: number): void {
    this.result = RecalcResult.Undecided
    if (this.notes.length > 0) this.notes = []
    if (this.drawings.length > 0) this.drawings = []
    this.isBoundToPage = this.hasObjects = false
    this.lineTops.length = Math.min(this.lineTops.length, this.line)
    this.lineTops[this.line] = y
  }

  resetForRange({ x, xEnd }: CParagraphRange): void {
    this.x = x
    this.xEnd = xEnd
    this.pendingTab.kind = 'none'
    this.pendingTab.tab = undefined
  }
}

/** Returns the comments, fields and ranges that are open at the start of the paragraph. */
export function startInfoOf(paragraph: CParagraph): CParagraphEndInfo {
  return paragraph.parent?.getPrevElementEndInfo?.(paragraph) ?? noEndInfo
}

const pool: CParagraphRecalcState[] = []
onResetEngine(() => (pool.length = 0))

/**
 * Calls `use` with a state for one layout. Several states can be in use, because text in a drawing can be laid out
 * during the layout of the text around it.
 */
export function withRecalcState<Result>(use: (state: CParagraphRecalcState) => Result): Result {
  const state = pool.pop() ?? new CParagraphRecalcState()
  try {
    return use(state)
  } finally {
    pool.push(state)
  }
}
