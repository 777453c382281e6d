/*
 * Keeps a master page with its ordered list of layouts, and answers lookups for theme, page size,
 * placeholders and text styles. Layouts enter the list through `insertLayouts`, both when a master
 * is read from a stream and when `masterLayouts` inserts some, so each gets its reference back to
 * the master. The size, the default text style and the slides in use come from `presentation`. A
 * master made by the registered factory starts without one and then falls back to the default
 * size.
 */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { insertAt, RecordedList } from '../../common/base/history/content-change'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RegisteredObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { TextHolder } from '../../common/drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CTextListStyle } from '../../word/text/styles/text-list-style'
import type { CSlidePageProps } from './page-props'
import { findOnMaster, textStyleOf } from './placeholders'
import type { CPresentation } from './presentation'
import { SlideDFH } from './slide-dfh'
import { SlideLayout } from './slide-layout'
import { SlidePage, type PageSize } from './slide-page'
import { defaultSlideSize } from './slide-size'

/** A master: the theme and text styles of its slides, and the layouts that they can have. */
export class MasterSlide extends SlidePage {
  readonly classNumber = SlideDFH.Master
  readonly drawingParentKind = 'master'
  presentation: CPresentation | undefined
  /** Changed only through `masterLayouts`. */
  readonly layouts: SlideLayout[] = []
  /** Text styles of the master, merged with the default style of the presentation. */
  private readonly textStyles = new Map<string, LayeredStyle>()

  constructor(presentation?: CPresentation, props?: Readonly<CSlidePageProps>, id?: string) {
    super(props, id)
    this.presentation = presentation
  }

  get theme(): CDrawingTheme | undefined {
    return this.props.theme
  }

  get size(): PageSize {
    return this.presentation?.size ?? defaultSlideSize
  }

  get placeholderSource(): undefined {
    return undefined
  }

  override findPlaceholder(placeholder: Readonly<CPlaceholder>): GraphicObjectBase | undefined {
    return findOnMaster(this.drawings, placeholder)
  }

  override getTextStyle(holder: TextHolder): Readonly<CTextListStyle> | undefined {
    const name = textStyleOf(holder)
    const ownStyle = this.props.txStyles?.[name]
    const general = this.presentation?.props.defaultTextStyle
    // With just one of the two styles there is nothing to merge, so it is returned as it is, or
    // undefined if both are missing.
    if (!ownStyle || !general) return ownStyle ?? general
    const isForShapes = holder === 'shape'
    // The order depends on the holder: for plain shapes the presentation's default is laid over
    // the master's style, for all others the master's style is laid over the default.
    const [below, above] = isForShapes ? [ownStyle, general] : [general, ownStyle]
    // Shapes have a key of their own, because another holder with the same style name would merge
    // in the opposite order and keep replacing the entry.
    const key = isForShapes ? holder : name
    const known = this.textStyles.get(key)
    // Compares by identity, so replacing either style causes a new merge at the next call. A style
    // changed in place would go unnoticed.
    if (known?.above === above && known.below === below) return known.all
    const all = below.copy().merge(above).share()
    this.textStyles.set(key, { above, below, all })
    return all
  }

  protected override getUsers(): Iterable<SlidePage> {
    // Without a presentation, only the layouts count as users.
    const slides = this.presentation?.slides.filter(({ master }) => master === this) ?? []
    return [...this.layouts, ...slides]
  }

  override writeRecord(stream: MemoryStream): void {
    super.writeRecord(stream)
    objectRegistry.writeReferences(stream, this.layouts)
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    // Must read in the order of `writeRecord`: the page first, then the layouts. References to
    // anything but layouts are dropped.
    insertLayouts(this, 0, objectRegistry.readReferences(stream).filter(isLayout))
  }
}

interface LayeredStyle {
  readonly above: Readonly<CTextListStyle>
  readonly below: Readonly<CTextListStyle>
  readonly all: Readonly<CTextListStyle>
}

registerObjectClass(SlideDFH.Master, id => new MasterSlide(undefined, undefined, id))

const isLayout = (object: RegisteredObject): object is SlideLayout => object instanceof SlideLayout

function insertLayouts(master: MasterSlide, position: number, layouts: readonly SlideLayout[]): void {
  for (const layout of layouts) {
    // Set before the layout is notified, so that whatever reacts already finds the new master.
    layout.master = master
    layout.onLookChanged()
  }
  insertAt(master.layouts, position, layouts)
}

/** Changes the list of a master's layouts, with undo. */
export const masterLayouts = new RecordedList<MasterSlide, SlideLayout>({
  addType: SlideDFH.AddLayouts,
  removeType: SlideDFH.RemoveLayouts,
  isTarget: object => object instanceof MasterSlide,
  items: master => master.layouts,
  insert: insertLayouts,
  // Changes only the list: a removed layout keeps its `master` until it is inserted somewhere
  // again.
  remove: (master, position, count) => void master.layouts.splice(position, count),
  form: reference(isLayout),
  // Keeps a layout from being listed twice in the same master.
  accepts: (master, layout) => !master.layouts.includes(layout),
  after: master => master.presentation?.onPagesMoved(),
})
