import type { CDocCoreFields } from '../../common/drawing/format/document-properties'
import type { FileType } from '../../common/editor/document-io/file-types'
import { writtenFileTypes } from '../../common/editor/document-io/document-codecs'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { PresentationEditor } from './presentation-editor'

const informationCommands = {
  /** Title, author, dates and the like. */
  zyl_getDocumentProperties: (editor: PresentationEditor): Readonly<CDocCoreFields> =>
    editor.presentation.coreProps.props,

  /** What the presentation can be saved as. */
  zyl_getDownloadTypes: (): readonly FileType[] => writtenFileTypes(),
}

registerCommands(PresentationEditor, 'none', informationCommands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof informationCommands> {}
}
