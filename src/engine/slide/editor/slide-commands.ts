import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { addNewSlide, deleteSlides, duplicateSlides, moveSlides, setSlideLayout } from '../model/commands/slide-list'
import { getCurrentMaster, setCurrentSlide } from '../model/current-page'
import { titleOf } from '../model/slide-titles'
import { PresentationEditor } from './presentation-editor'

export interface ListedSlide {
  /** Empty where the slide has none. */
  readonly title: string
  /** The show passes over it. */
  readonly isHidden: boolean
}

const queries = {
  zyl_getSlides(editor: PresentationEditor): readonly ListedSlide[] {
    return editor.presentation.slides.map(slide => ({ title: titleOf(slide), isHidden: slide.isHidden }))
  },

  /** Where the layout of the current slide stands among those that are offered. Undefined without a slide. */
  zyl_getSlideLayout(editor: PresentationEditor): number | undefined {
    const { presentation } = editor
    const { layout } = presentation.currentSlide ?? {}
    const index = layout && getCurrentMaster(presentation)?.layouts.indexOf(layout)
    return index === -1 ? undefined : index
  },

  /** Shows the slide, or in their view the master or layout, at that place of the list. */
  zyl_goToSlide(editor: PresentationEditor, index: number): void {
    setCurrentSlide(editor.presentation, index)
  },
}

const commands = {
  /** Behind the current one. The layout is one of those offered; without any, it is the one that fits there. */
  AddSlide(editor: PresentationEditor, layout?: number): void {
    addNewSlide(editor.presentation, layout)
  },

  zyl_duplicateSlides(editor: PresentationEditor): void {
    duplicateSlides(editor.presentation)
  },

  /** The selected ones; in their view, layouts and masters. */
  zyl_removeSlides(editor: PresentationEditor): void {
    deleteSlides(editor.presentation)
  },

  zyl_moveSlides(editor: PresentationEditor, direction: 'up' | 'down'): void {
    moveSlides(editor.presentation, direction)
  },

  /** One of the offered layouts for the selected slides. */
  zyl_setSlideLayout(editor: PresentationEditor, index: number): void {
    setSlideLayout(editor.presentation, index)
  },
}

registerCommands(PresentationEditor, 'none', queries)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
