import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { needCode } from '../../base/needs-code'
import { CDrawingProps } from '../../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { CTableFrame } from '../../drawing/objects/table-frame'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'
import { KeptDrawing } from './kept-drawing'
import { readNonVisual, writeNonVisual } from './non-visual-records'
import { readChildren, readForm, writeExtensions } from './object-children'
import { storedTransform } from './shape-properties'
import { readTable, writeTable } from './table-records'

const child = { NonVisual: 0, Transform: 1 } as const
/** Record types of the content of frames. */
export const FrameContent = {
  Table: 2,
  Chart: 3,
  PivotSlicer: 5,
  TableSlicer: 6,
  ExtendedChart: 7,
  SmartArt: 8,
} as const

/** Reads and writes one kind of frame content, such as charts, slicers or diagrams. */
interface FrameContentForm {
  create(): GraphicObjectBase
  isHeldBy(drawing: GraphicObjectBase): boolean
  /**
   * Whether the record has enough data to create a drawing. Otherwise the frame is kept unread. `stream` is at the
   * length of the record.
   */
  isWhole?(stream: BinaryStreamReader): boolean
  write(state: DrawingWriteState, drawing: GraphicObjectBase): void
  /** Reads the body of the record into `props`, up to the end of the stream. */
  read(state: DrawingReadState, drawing: GraphicObjectBase, props: CDrawingProps): void
  /** Called when the rest of the frame has been read too. */
  complete?(drawing: GraphicObjectBase): void
}

const contents = new Map<number, FrameContentForm>([
  [
    FrameContent.Table,
    {
      create: () => new CTableFrame(),
      isHeldBy: drawing => drawing instanceof CTableFrame,
      write: (state, drawing) => writeTable(state, drawing),
      read: (state, _drawing, props) => readTable(state, props),
    },
  ],
])

/** Registers the form for a type of frame content. Without one, frames with such content are kept unread. */
export function registerFrameContent(type: number, form: FrameContentForm): void {
  contents.set(type, form)
}

/** Loads the code that reads, writes and draws charts. */
export async function loadCharts(): Promise<void> {
  const [{ registerCharts }] = await Promise.all([
    import('../charts/frame-content'),
    import('../../charts/painters/all-painters'),
  ])
  registerCharts()
}

/** Functions that load the code for a type of frame content. */
const laterContents = new Map<number, () => Promise<unknown>>([
  [FrameContent.Chart, loadCharts],
  [FrameContent.ExtendedChart, loadCharts],
  [FrameContent.SmartArt, () => import('../smart-art/frame-content')],
])

/**
 * Registers frame content whose code is only loaded for documents that contain it. `load` must call
 * registerFrameContent().
 */
export function registerLaterFrameContent(type: number, load: () => Promise<unknown>): void {
  laterContents.set(type, load)
}

/** Loads the code that reads the workbooks inside charts. */
let loadChartWorkbooks: (() => Promise<unknown>) | undefined

export function registerChartWorkbooks(load: () => Promise<unknown>): void {
  loadChartWorkbooks = load
}

/** Throws `NeedsCode` if the code that reads the workbooks inside charts must be loaded first. */
export function needChartWorkbooks(): void {
  if (loadChartWorkbooks) needCode(loadChartWorkbooks)
}

function contentForm(type: number): FrameContentForm | undefined {
  const load = contents.has(type) ? undefined : laterContents.get(type)
  if (load) needCode(load)
  return contents.get(type)
}

/** Writes the body of a frame's record. */
export function writeFrame(state: DrawingWriteState, drawing: GraphicObjectBase): void {
  const { writer, stream } = state
  const { xfrm } = drawing.props.spPr
  writer.startAttributes()
  writer.endAttributes()
  writer.writeChild(child.NonVisual, drawing, () => writeNonVisual(state, drawing))
  if (xfrm.hasAny()) writer.writeChild(child.Transform, xfrm, () => storedTransform.write(stream, xfrm))
  for (const [type, form] of contents) {
    if (form.isHeldBy(drawing)) writer.writeChild(type, drawing, () => form.write(state, drawing))
  }
  writeExtensions(state, drawing)
}

/** Reads a frame up to the end of the stream. Throws `NeedsCode` if the code for its content must be loaded first. */
export function readFrame(state: DrawingReadState): GraphicObjectBase {
  const { stream, reader } = state
  reader.readAttributes(index => {
    // Some programs write a name of the frame here.
    if (index === 0) stream.readString()
    return index === 0
  })
  const start = stream.pos
  let found: readonly [type: number, form: FrameContentForm] | undefined
  reader.readChildren(type => {
    const form = found ? undefined : contentForm(type)
    if (form && form.isWhole?.(stream) !== false) found = [type, form]
  })
  stream.seek(start)
  const [contentType, form] = found ?? []
  const drawing = form?.create() ?? new KeptDrawing()
  const props = new CDrawingProps()
  readChildren(state, drawing, props, type => {
    if (type === child.NonVisual) {
      stream.readWithin(stream.readUInt32(), () => (props.nonVisual = readNonVisual(state, drawing)))
    } else if (type === child.Transform) {
      const spPr = props.spPr.copy()
      spPr.xfrm = readForm(state, storedTransform) ?? spPr.xfrm
      props.spPr = spPr
    } else if (type === contentType) {
      stream.readWithin(stream.readUInt32(), () => form?.read(state, drawing, props))
    } else return false
    return true
  })
  form?.complete?.(drawing)
  drawing.onTextReplaced()
  return drawing
}
