import { runTextCommand } from '../../common/drawing/control/text/text-commands'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { addToParagraph, typeTextIn } from '../../word/blocks/container-typing'
import { CSimpleField } from '../../word/text/containers/simple-field'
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
    const controller = editor.presentation.currentDrawings?.controller
    if (!controller || !getEditedText(controller)) return
    const content = dateTimeContent(record)
    const insert = (text: CBlockContainer): void => {
      if (content instanceof CSimpleField) addToParagraph(text, content)
      else typeTextIn(text, content)
    }
    runTextCommand(controller, insert, { description: SlideAction.InsertText })
  },
}

registerCommands(PresentationEditor, 'none', queries)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
