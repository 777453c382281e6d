import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { addNewSlide, deleteSlides, duplicateSlides, moveSlides, setSlideLayout } from '../model/commands/slide-list'
import { getCurrentMaster, setCurrentSlide } from '../model/current-page'
import { textInOneLine, titleOf } from '../model/slide-titles'
import { PresentationEditor } from './presentation-editor'

export interface ListedSlide {
  /** Text of the title, or "" if the slide has none. */
  readonly title: string
  /** Whether the slide show skips the slide. */
  readonly isHidden: boolean
}

const unrestricted = {
  zyl_getSlides(editor: PresentationEditor): readonly ListedSlide[] {
    return editor.presentation.slides.map(slide => ({ title: titleOf(slide), isHidden: slide.isHidden }))
  },

  /**
   * Returns the number and the texts of the current slide, for screen readers. "" if there is no slide, or while a
   * drawing is selected.
   */
  zyl_getSpokenSlide(editor: PresentationEditor): string {
    const { currentSlide: slide, currentDrawings } = editor.presentation
    if (!slide || currentDrawings?.controller.selectedDrawings.length) return ''
    return [slide.number, ...slide.drawings.map(textInOneLine).filter(Boolean)].join('. ')
  },

  /**
   * Returns the index of the current slide's layout among the offered layouts. Undefined if there is no slide or its
   * layout is not offered.
   */
  zyl_getSlideLayout(editor: PresentationEditor): number | undefined {
    const { presentation } = editor
    const { layout } = presentation.currentSlide ?? {}
    const index = layout && getCurrentMaster(presentation)?.layouts.indexOf(layout)
    return index === -1 ? undefined : index
  },

  /** Shows the slide at `index`. In the master view, it shows the master or layout there. */
  zyl_goToSlide(editor: PresentationEditor, index: number): void {
    setCurrentSlide(editor.presentation, index)
  },
}

const commands = {
  /**
   * Adds a slide after the current one. `layout` is the index of an offered layout. Without it, a fitting one is
   * chosen.
   */
  AddSlide(editor: PresentationEditor, layout?: number): void {
    addNewSlide(editor.presentation, layout)
  },

  zyl_duplicateSlides(editor: PresentationEditor): void {
    duplicateSlides(editor.presentation)
  },

  /** Removes the selected slides, or in the master view the selected masters and layouts. */
  zyl_removeSlides(editor: PresentationEditor): void {
    deleteSlides(editor.presentation)
  },

  zyl_moveSlides(editor: PresentationEditor, direction: 'up' | 'down'): void {
    moveSlides(editor.presentation, direction)
  },

  /** Applies an offered layout to the selected slides. */
  zyl_setSlideLayout(editor: PresentationEditor, index: number): void {
    setSlideLayout(editor.presentation, index)
  },
}

registerCommands(PresentationEditor, 'none', unrestricted)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands> {}
}
