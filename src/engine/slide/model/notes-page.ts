import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { TextHolder } from '../../common/drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import type { CTextListStyle } from '../../word/text/styles/text-list-style'
import type { CSlidePageProps } from './page-props'
import { findOnMaster, isBody, placeholderOf } from './placeholders'
import type { CPresentation } from './presentation'
import type { Slide } from './slide'
import { SlideDFH } from './slide-dfh'
import { SlidePage, type PageSize } from './slide-page'

/** Size of a printed page with a slide and its notes, in mm. */
const notesSize: PageSize = { width: 190.5, height: 254 }

/** The speaker's notes for a slide. */
export class NotesPage extends SlidePage {
  readonly classNumber = SlideDFH.NotesPage
  readonly drawingParentKind = 'notes'
  readonly size = notesSize
  /** The slide to which the notes belong, even if they are only a draft. Undefined until they have one. */
  slide: Slide | undefined = undefined
  /** The notes that a draft replaces with its first change. Undefined if the slide has none. */
  original: NotesPage | undefined = undefined

  constructor(props?: Readonly<CSlidePageProps>, id?: string) {
    super(props, id)
  }

  get presentation(): CPresentation | undefined {
    return this.slide?.presentation
  }

  get theme(): CDrawingTheme | undefined {
    return this.placeholderSource?.theme
  }

  get placeholderSource(): NotesMaster | undefined {
    return this.props.notesMaster
  }
}

registerObjectClass(SlideDFH.NotesPage, id => new NotesPage(undefined, id))

/** Returns the shape with the text of the notes, or undefined if it has been removed. */
export function findNotesBody({ drawings }: NotesPage): Shape | undefined {
  const found = drawings.find(drawing => {
    const placeholder = placeholderOf(drawing)
    return placeholder !== undefined && isBody(placeholder)
  })
  return found instanceof Shape ? found : undefined
}

export class NotesMaster extends SlidePage {
  readonly classNumber = SlideDFH.NotesMaster
  readonly drawingParentKind = 'notesMaster'
  readonly size = notesSize
  presentation: CPresentation | undefined

  constructor(presentation?: CPresentation, props?: Readonly<CSlidePageProps>, id?: string) {
    super(props, id)
    this.presentation = presentation
  }

  get theme(): CDrawingTheme | undefined {
    return this.props.theme
  }

  get placeholderSource(): undefined {
    return undefined
  }

  override findPlaceholder(placeholder: Readonly<CPlaceholder>): GraphicObjectBase | undefined {
    return findOnMaster(this.drawings, placeholder)
  }

  override getTextStyle(holder: TextHolder): Readonly<CTextListStyle> | undefined {
    return typeof holder === 'number' && isBody({ type: holder }) ? this.props.notesStyle : undefined
  }

  protected override getUsers(): Iterable<SlidePage> {
    return this.presentation?.slides.flatMap(({ notes }) => (notes?.placeholderSource === this ? notes : [])) ?? []
  }
}

registerObjectClass(SlideDFH.NotesMaster, id => new NotesMaster(undefined, undefined, id))
