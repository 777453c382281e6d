import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { MasterSlide } from './master-slide'
import type { NotesPage } from './notes-page'
import type { CSlidePageProps } from './page-props'
import type { CPresentation } from './presentation'
import { SlideDFH } from './slide-dfh'
import { renewFields } from './slide-fields'
import type { SlideLayout } from './slide-layout'
import { SlidePage, type PageSize } from './slide-page'
import { defaultSlideSize } from './slide-size'
import { defaultTransition, type CZylSlideTransition } from './slide-transition'

export class Slide extends SlidePage {
  readonly classNumber = SlideDFH.Slide
  readonly drawingParentKind = 'slide'
  presentation: CPresentation | undefined
  /** Index in the presentation, from 0. */
  index = 0
  /**
   * Notes that were opened for editing in a slide without notes, or without a text for them. They are added to the
   * slide with their first change.
   */
  draftNotes: NotesPage | undefined = undefined
  /** Whether the slide, its layout or its master shows the slide number, or has shown it before. */
  hasNumber = false
  private shownNumber = 0

  constructor(presentation?: CPresentation, props?: Readonly<CSlidePageProps>, id?: string) {
    super(props, id)
    this.presentation = presentation
    this.onNotesReplaced()
  }

  get layout(): SlideLayout | undefined {
    return this.props.layout
  }

  get master(): MasterSlide | undefined {
    return this.layout?.master
  }

  get notes(): NotesPage | undefined {
    return this.props.notes
  }

  get theme(): CDrawingTheme | undefined {
    return this.master?.theme
  }

  /** The notes that are shown for editing. */
  get editedNotes(): NotesPage | undefined {
    const { notes, draftNotes } = this
    return draftNotes?.original === notes ? (draftNotes ?? notes) : notes
  }

  get size(): PageSize {
    return this.presentation?.size ?? defaultSlideSize
  }

  get placeholderSource(): SlideLayout | undefined {
    return this.layout
  }

  /** Whether the slide show skips the slide. */
  get isHidden(): boolean {
    return this.props.show === false
  }

  get transition(): Readonly<CZylSlideTransition> {
    return this.props.transition ?? defaultTransition
  }

  /** Slide number that users see. The first slide doesn't always have the number 1. */
  get number(): number {
    return this.index + (this.presentation?.props.firstSlideNum ?? 1)
  }

  override layOut(time?: number): boolean {
    this.renewFields()
    return super.layOut(time)
  }

  /**
   * Updates the numbers and dates in fields on the slide. Also needed before saving, because a slide may never have
   * been drawn.
   */
  renewFields(): void {
    const { number, changedDrawings } = this
    const isMoved = this.hasNumber && number !== this.shownNumber
    if (changedDrawings.size === 0 && !isMoved) return
    const drawings = isMoved ? this.drawings : [...changedDrawings]
    const hasNumber = this.derive(() => renewFields(drawings, number))
    this.hasNumber ||= hasNumber
    this.shownNumber = number
  }

  /** Called when the notes of the slide have been replaced. Sets their `slide`. */
  override onNotesReplaced(): void {
    const { notes } = this
    if (notes) notes.slide = this
    notes?.onLookChanged()
    this.onLookChanged()
  }
}

registerObjectClass(SlideDFH.Slide, id => new Slide(undefined, undefined, id))
