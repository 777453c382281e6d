import { History, useHistory } from '../../common/base/history/history'
import '../../common/input/activity-watcher'
import { objectRegistry } from '../../common/base/object-registry'
import { DocumentEditor } from '../../common/editor/document-io/document-editor'
import { layOutChanges } from '../layout/relayout'
import { Document } from '../document/document'
import { request, ActionFlag } from '../document/actions'

/** The command object of text documents: it holds the document. Its commands stand in files beside this one. */
export class WordEditor extends DocumentEditor {
  readonly kind = 'word'
  /** The codec fills the one that is there. */
  document: Document
  history: History

  constructor() {
    super()
    this.document = this.createDocument()
    this.history = useHistory(new History(this.document))
  }

  /** An empty one. */
  createDocument(): Document {
    return objectRegistry.whileLoading(() => new Document(this))
  }

  documentOpened(): void {
    this.history = useHistory(new History(this.document))
    layOutChanges(this.document)
  }

  areaResized(): void {}

  commitPendingInput(): void {}

  zyl_getDocumentHead(maxLength: number): string {
    return String(maxLength)
  }

  protected refreshAfterUndoRedo(): void {
    request(this.document, ActionFlag.All)
  }
}
