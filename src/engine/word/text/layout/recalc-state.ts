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

/** What a paragraph keeps between layouts, so that the next one does little. */
export interface LayoutMemory {
  text: LayoutText
  /** What was measured before other fonts came is measured again. */
  fontsVersion: number
  props: Readonly<CParagraphProps> | undefined
  /** The text has field characters. */
  hasFields: boolean
  /** At the last layout, the text began inside of a field. */
  wasInField: boolean
  /** What was open where the paragraph began. */
  startInfo: CParagraphEndInfo
  /** What the neighbours gave: see `haveEdgesChanged`. */
  edges: string
  /** Of the layout that made the lines; no two layouts of any paragraph have the same. */
  layoutNumber: number
  /** What `recalculateFastRange` has filled last, the last one included. */
  filledLines: { readonly first: number; readonly last: number }
  /** The page that goes on with the layout which is under way; -1 when none is. */
  nextPage: number

  // Of the layout that is under way
  /** What is measured anew or could break elsewhere, in the order of the text. */
  changes: readonly TextStretch[]
  nextChange: number
  /** Those of the last one, with the places that their text has now. */
  oldLines: readonly CParagraphLine[]
  nextOldLine: number
}

/** A right, centre or decimal tab gets its width when it is known what stands behind it. */
export interface CPendingTab {
  kind: 'none' | 'left' | 'right' | 'center' | 'decimal'
  tab: CRunTab | undefined
  /** Where it begins. */
  x: number
  target: number
  rightLimit: number
  /** The decimal sign, and where the first one behind the tab begins. */
  sign: number | undefined
  signX: number | undefined
}

export const noPendingTab: Readonly<CPendingTab> = {
  ...{ kind: 'none', tab: undefined, x: 0, target: 0, rightLimit: 0 },
  ...{ sign: undefined, signX: undefined },
}

/** What the steps of a layout hand to each other. Lengths are in mm on the page. */
export class CParagraphRecalcState {
  // Of the paragraph's page
  paragraph!: CParagraph
  text!: LayoutText
  props!: Readonly<CParagraphProps>
  pageIndex = 0
  /** Counted from the document's start. */
  page = 0
  column = 0
  /** Up to `CompatibilityMode.LastOlder` the older rules hold. */
  compatibilityMode: number = CompatibilityMode.Newest
  startInfo: CParagraphEndInfo = noEndInfo
  readonly fields = new CComplexFieldState()

  // Of the line
  result: RecalcResult = RecalcResult.Undecided
  line = 0
  /** The top of each line that was laid out, by its index. */
  readonly lineTops: number[] = []
  notes: CRunElement[] = []
  drawings: CRunElement[] = []
  isBoundToPage = false
  /** Something in the line has a height of its own. */
  hasObjects = false
  intervals: readonly LineInterval[] = []

  // Of the range
  range = 0
  x = 0
  xEnd = 0
  /** Where the next range begins in the text. */
  run = 0
  position = 0
  /**
   * The last place where filling has given a tab or a hyphen its width. When that stayed for the next line after all, the
   * line has to be filled too.
   */
  widthSet: RunPlace = { run: 0, position: 0 }
  readonly pendingTab: CPendingTab = { ...noPendingTab }

  /** Goes to a place of the text. Behind the last element of a run, the next one begins. */
  moveTo({ run, position }: RunPlace): void {
    const { runs } = this.text
    const isAtEnd = position > 0 && position >= (runs[run]?.elements.length ?? 0) && run < runs.length - 1
    this.run = isAtEnd ? run + 1 : run
    this.position = isAtEnd ? 0 : position
  }

  /** Goes to where the line begins, when those before it stand. */
  moveToLine(line: number): void {
    const range = line > 0 ? this.paragraph.lines[line - 1]?.ranges.at(-1) : undefined
    this.line = line
    this.moveTo({ run: range?.endRun ?? 0, position: range?.end ?? 0 })
  }

  /** A width was changed behind the place where the state stands. */
  get isNextLineTouched(): boolean {
    return !isBefore(this.widthSet, this)
  }

  get followsOlderRules(): boolean {
    return this.compatibilityMode <= CompatibilityMode.LastOlder
  }

  resetForParagraph(paragraph: CParagraph, pageIndex: number): void {
    const { parent, pages } = paragraph
    this.paragraph = paragraph
    this.props = compiledProps(paragraph).ParaPr
    this.pageIndex = pageIndex
    this.page = pages[pageIndex]?.page ?? 0
    this.column = pages[pageIndex]?.column ?? 0
    this.compatibilityMode = parent?.compatibilityMode ?? CompatibilityMode.Newest
    this.startInfo = pageIndex > 0 ? (pages[pageIndex - 1]?.endInfo ?? noEndInfo) : startInfoOf(paragraph)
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

/** What is open where the paragraph begins. */
export function startInfoOf(paragraph: CParagraph): CParagraphEndInfo {
  return paragraph.parent?.getPrevElementEndInfo?.(paragraph) ?? noEndInfo
}

const pool: CParagraphRecalcState[] = []
onResetEngine(() => (pool.length = 0))

/** Lends a state for one layout. Text in a drawing can be laid out while the text around it is. */
export function withRecalcState<Result>(use: (state: CParagraphRecalcState) => Result): Result {
  const state = pool.pop() ?? new CParagraphRecalcState()
  try {
    return use(state)
  } finally {
    pool.push(state)
  }
}
