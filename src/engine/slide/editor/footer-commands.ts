import { getTextTargetContent } from '../../common/drawing/control/text-target'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { addToParagraph, enterText } from '../../word/blocks/container-typing'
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
  /** What the current slide has in its margins; undefined without one. */
  zyl_getHeaderFooter(editor: PresentationEditor): HeaderFooterSettings | undefined {
    const { currentSlide } = editor.presentation
    return currentSlide && getHeaderFooter(currentSlide)
  },

  /** This moment in the formats of a language, by their types. */
  zyl_getDateTimeFormats(_editor: PresentationEditor, language?: number): ReadonlyMap<string, string> {
    return getDateTimeFormats(language)
  },
}

const commands = {
  /** Of the selected slides, or of all. */
  zyl_setHeaderFooter(editor: PresentationEditor, settings: HeaderFooterSettings, toAll: boolean): void {
    setHeaderFooter(editor.presentation, settings, toAll)
  },

  /** At the cursor; nothing happens without one. */
  zyl_insertDateTime(editor: PresentationEditor, record: DateTimeRecord): void {
    const { currentDrawings } = editor.presentation
    const text = currentDrawings && getTextTargetContent(currentDrawings.controller)
    if (!text) return
    const content = dateTimeContent(record)
    runAction(editor.presentation, SlideAction.InsertText, () => {
      if (content instanceof CSimpleField) addToParagraph(text, content)
      else enterText(text, content)
    })
  },
}

registerCommands(PresentationEditor, 'none', queries)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
