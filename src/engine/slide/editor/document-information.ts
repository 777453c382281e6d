import type { CDocCoreFields } from '../../common/drawing/format/document-properties'
import type { FileType } from '../../common/editor/document-io/file-types'
import { writtenFileTypes } from '../../common/editor/document-io/document-codecs'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { PresentationEditor } from './presentation-editor'

const informationCommands = {
  /** Returns the title, author, dates and similar properties of the presentation. */
  zyl_getDocumentProperties: (editor: PresentationEditor): Readonly<CDocCoreFields> =>
    editor.presentation.coreProps.props,

  /** Returns the file types in which the presentation can be saved. */
  zyl_getDownloadTypes: (): readonly FileType[] => writtenFileTypes(),
}

registerCommands(PresentationEditor, 'none', informationCommands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof informationCommands> {}
}
