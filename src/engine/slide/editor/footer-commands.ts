import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { addToParagraph, typeTextIn } from '../../word/blocks/container-typing'
import { CSimpleField } from '../../word/text/containers/simple-field'
import { runAction } from '../model/actions'
import {
  dateTimeContent,
  getHeaderFooter,
  setHeaderFooter,
  type HeaderFooterSettings,
} from '../model/commands/header-footer'
import { getDateTimeFormats, type DateTimeRecord } from '../model/date-time-texts'
import { SlideAction } from '../model/slide-dfh'
import { PresentationEditor } from './presentation-editor'

const queries = {
  /** Returns the header and footer settings of the current slide, or undefined if there is no slide. */
  zyl_getHeaderFooter(editor: PresentationEditor): HeaderFooterSettings | undefined {
    const { currentSlide } = editor.presentation
    return currentSlide && getHeaderFooter(currentSlide)
  },

  /** Returns the current date and time in the formats of a language. The keys are format types such as "datetime3". */
  zyl_getDateTimeFormats(_editor: PresentationEditor, language?: number): ReadonlyMap<string, string> {
    return getDateTimeFormats(language)
  },
}

const commands = {
  /** Changes the headers and footers of the selected slides, or of all slides. */
  zyl_setHeaderFooter(editor: PresentationEditor, settings: HeaderFooterSettings, toAll: boolean): void {
    setHeaderFooter(editor.presentation, settings, toAll)
  },

  /** Inserts a date at the cursor. Nothing happens if no text is edited. */
  zyl_insertDateTime(editor: PresentationEditor, record: DateTimeRecord): void {
    const { currentDrawings } = editor.presentation
    const text = currentDrawings && getTextTargetContent(currentDrawings.controller)
    if (!text) return
    const content = dateTimeContent(record)
    runAction(editor.presentation, SlideAction.InsertText, () => {
      if (content instanceof CSimpleField) addToParagraph(text, content)
      else typeTextIn(text, content)
    })
  },
}

registerCommands(PresentationEditor, 'none', queries)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
