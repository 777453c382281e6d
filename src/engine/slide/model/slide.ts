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
  /** Its place in the presentation, from 0. */
  index = 0
  /** Begun for a slide without notes; they come into it with their first change. */
  draftNotes: NotesPage | undefined = undefined
  /** Some field shows the number, or did. */
  private hasNumber = false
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

  /** Those that are shown for editing. */
  get editedNotes(): NotesPage | undefined {
    return this.notes ?? this.draftNotes
  }

  get size(): PageSize {
    return this.presentation?.size ?? defaultSlideSize
  }

  get placeholderSource(): SlideLayout | undefined {
    return this.layout
  }

  /** The show passes over hidden slides. */
  get isHidden(): boolean {
    return this.props.show === false
  }

  get transition(): Readonly<CZylSlideTransition> {
    return this.props.transition ?? defaultTransition
  }

  /** What it shows in the place of its number. */
  get number(): number {
    return this.index + (this.presentation?.props.firstSlideNum ?? 1)
  }

  override layOut(time?: number): boolean {
    this.renewFields()
    return super.layOut(time)
  }

  /** Fields show where the slide stands now. Slides that nobody has drawn yet are written too. */
  renewFields(): void {
    const { number, changedDrawings } = this
    const isMoved = this.hasNumber && number !== this.shownNumber
    if (changedDrawings.size === 0 && !isMoved) return
    const drawings = isMoved ? this.drawings : [...changedDrawings]
    const hasNumber = this.derive(() => renewFields(drawings, number))
    this.hasNumber ||= hasNumber
    this.shownNumber = number
  }

  /** Pages of notes know their slide. */
  override onNotesReplaced(): void {
    const { notes } = this
    if (notes) notes.slide = this
    notes?.onLookChanged()
    this.onLookChanged()
  }
}

registerObjectClass(SlideDFH.Slide, id => new Slide(undefined, undefined, id))
