import type { RecordedField } from '../../../base/records/recorded-fields'
import { chartFields, type CChartDrawing } from '../chart-drawing'
import { axisTitlesOf, seriesOf } from '../chart-walks'
import type { ChartPart } from '../parts/chart-part'
import { dataLabelFields } from '../parts/data-labels'
import { errorBarsFields } from '../parts/error-bars'
import { extendedSeriesFields, type CExtendedData } from '../parts/extended-parts'
import { CDataSource } from '../parts/records'
import { seriesFields } from '../parts/series'
import type { CLabelText } from '../parts/text-part'
import { titleFields } from '../parts/title'
import type { CategoryCache } from './value-cache'

/** Use of the referenced cells: the name of a series or title, or data for each point. */
export type ReferenceRole = 'name' | 'categories' | 'values' | 'sizes' | 'labelTexts'

/** A reference of a chart to cells, with the data that was last read from them. */
export interface ChartReference {
  readonly part: ChartPart | CChartDrawing
  readonly role: ReferenceRole
  readonly text: string
  readonly cache: CategoryCache | undefined
  /** Record of the chart that contains the text and the data. Replaced by each change. */
  readonly source: Readonly<CDataSource> | undefined
  /**
   * Changes the reference and adds this to the undo history. If `text` is undefined, the chart keeps its data without a
   * reference.
   */
  setText(text: string | undefined): void
  /**
   * Changes the data without adding it to the undo history. Used for data from cells, because the changes of the cells
   * are recorded.
   */
  putCache(cache: CategoryCache | undefined): void
  /**
   * Changes the data and adds this to the undo history. Used if undo and redo don't read the cells again, for example
   * because the cells aren't in the document.
   */
  setCache(cache: CategoryCache | undefined): void
}

/** Access to a data source. `set` adds the change to the undo history, `put` doesn't. */
interface SourcePlace {
  get(): Readonly<CDataSource> | undefined
  set(source: Readonly<CDataSource>): void
  put(source: Readonly<CDataSource>): void
}

class HeldReference implements ChartReference {
  readonly part: ChartReference['part']
  readonly role: ReferenceRole
  private readonly place: SourcePlace

  constructor(part: ChartReference['part'], role: ReferenceRole, place: SourcePlace) {
    this.part = part
    this.role = role
    this.place = place
  }

  get source(): Readonly<CDataSource> | undefined {
    return this.place.get()
  }

  get text(): string {
    return this.source?.f ?? ''
  }

  get cache(): CategoryCache | undefined {
    return this.source?.cache
  }

  setText(f: string | undefined): void {
    this.place.set(new CDataSource({ f, cache: this.cache }))
  }

  putCache(cache: CategoryCache | undefined): void {
    this.place.put(new CDataSource({ f: this.text, cache }))
  }

  setCache(cache: CategoryCache | undefined): void {
    this.place.set(new CDataSource({ f: this.text, cache }))
  }
}

/** Returns access to the data source in a field of a part. */
function inField<Part extends ChartPart>(
  part: Part,
  field: RecordedField<Part, Readonly<CDataSource> | undefined>,
): SourcePlace {
  return {
    get: () => field.get(part),
    set: source => field.set(part, source),
    put: source => field.put(part, source),
  }
}

/** Returns access to the reference for the text of a title or label. */
function inText<Part extends ChartPart>(
  part: Part,
  field: RecordedField<Part, Readonly<CLabelText> | undefined>,
): SourcePlace {
  const withSource = (strRef: Readonly<CDataSource>): CLabelText | undefined => {
    const text = field.get(part)?.copy()
    if (text) text.strRef = strRef
    return text
  }
  return {
    get: () => field.get(part)?.strRef,
    set: source => field.set(part, withSource(source)),
    put: source => field.put(part, withSource(source)),
  }
}

/** Returns access to a dimension of an extended chart's data. `id` is the number of its data block. */
function inBlock(drawing: CChartDrawing, id: number | undefined, name: 'numDim' | 'strDim'): SourcePlace {
  const changed = (source: Readonly<CDataSource>): Readonly<CExtendedData> | undefined =>
    drawing.chartSpace.chartData?.withSource(id, name, source)
  return {
    get: () => drawing.chartSpace.chartData?.getSource(id, name),
    set: source => chartFields.chartData.set(drawing, changed(source)),
    put: source => chartFields.chartData.put(drawing, changed(source)),
  }
}

/** Returns all references of the chart to cells, in a fixed order. */
export function referencesOf(drawing: CChartDrawing): readonly ChartReference[] {
  const references: ChartReference[] = []
  const add = (part: ChartReference['part'], role: ReferenceRole, place: SourcePlace): void => {
    if (place.get()?.f) references.push(new HeldReference(part, role, place))
  }
  const { title, plotArea } = drawing.chart?.props ?? {}
  for (const part of [title, ...axisTitlesOf(plotArea)]) if (part) add(part, 'name', inText(part, titleFields.tx))
  for (const series of seriesOf(plotArea)) {
    const { tx, cat, val, xVal, yVal, bubbleSize, datalabelsRange } = seriesFields
    add(series, 'name', inField(series, tx))
    for (const field of [cat, xVal]) add(series, 'categories', inField(series, field))
    for (const field of [val, yVal]) add(series, 'values', inField(series, field))
    add(series, 'sizes', inField(series, bubbleSize))
    add(series, 'labelTexts', inField(series, datalabelsRange))
    for (const label of series.props.dLbls?.props.dLbl ?? [])
      add(label, 'labelTexts', inText(label, dataLabelFields.tx))
    for (const bars of series.props.errBars ?? []) {
      for (const field of [errorBarsFields.plus, errorBarsFields.minus]) add(bars, 'values', inField(bars, field))
    }
  }
  for (const series of plotArea?.props.plotAreaRegion?.series ?? []) {
    add(series, 'name', inField(series, extendedSeriesFields.tx))
  }
  for (const { id } of drawing.chartSpace.chartData?.data ?? []) {
    add(drawing, 'categories', inBlock(drawing, id, 'strDim'))
    add(drawing, 'values', inBlock(drawing, id, 'numDim'))
  }
  return references
}
