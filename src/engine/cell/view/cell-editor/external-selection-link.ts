/** Lets an edited formula take references from another window of the host, while the host shows that window. */
import type { BookView } from '../book/book-view'
import { closeCellEditor, openCellEditor } from '../book/cell-editing'
import { replaceText } from './editor-text'

/** Edited formula that one window sends to another. Positions are those in the text including its "=". */
export interface ExternalSelectionMessage {
  readonly type: 'ExternalChangeSelection'
  /** Id of the sender's document. */
  readonly id: string
  /** Text of the formula without its "=". */
  readonly formulaText: string
  readonly sheetName: string
  readonly documentName: string
  /** Start of the selection, or -1 without a selection. */
  readonly selectionBegin: number
  /** End of the selection, or -1 without a selection. */
  readonly selectionEnd: number
  readonly argumentsStart: number
  readonly argumentsLength: number
  readonly caret: number
  /** Path of the document, or null if it is not a local file. */
  readonly path: string | null
}

/**
 * Connection to the other windows, which is provided by a host that shows several. The host checks the sender of each
 * message.
 */
interface ExternalSelectionChannel {
  readonly documentId: string
  readonly documentName: string
  getPath(): string | null
  send(message: ExternalSelectionMessage): void
  /** Returns a function that stops listening. */
  listen(receive: (message: unknown) => void): () => void
}

/** Document of the page that shows this window. */
type LinkedPage = Pick<EventTarget, 'addEventListener'> & {
  readonly hidden: boolean
  readonly defaultView: Pick<EventTarget, 'addEventListener'> | null
}

let channel: ExternalSelectionChannel | undefined

export function registerExternalSelectionChannel(newChannel: ExternalSelectionChannel | undefined): void {
  channel = newChannel
}

export class ExternalSelectionLink {
  private readonly view: BookView
  private last: ExternalSelectionMessage | undefined
  /** Whether another window takes part in the edited formula. */
  private isPending = false
  private isSilent = false
  private readonly stop = new AbortController()

  constructor(view: BookView) {
    this.view = view
  }

  /** Connects the view to the other windows. Does nothing unless a host has registered a channel. */
  initLink(page: LinkedPage): void {
    if (!channel) return
    const { signal } = this.stop
    const stopListening = channel.listen(message => this.receive(message))
    signal.addEventListener('abort', stopListening)
    page.addEventListener('visibilitychange', () => this.onVisibilityChange(page.hidden), { signal })
    const keepPage = (event: BeforeUnloadEvent): void => {
      if (!this.isPending) return
      event.preventDefault()
      // Web views before Chromium 119 read only this property.
      event.returnValue = true
    }
    page.defaultView?.addEventListener('beforeunload', keepPage, { signal })
  }

  remove(): void {
    this.stop.abort()
  }

  /** Sends the edited formula to the other windows. Called after each change of the formula or its selection. */
  sendEditorState(): void {
    const { cellEditor, workbook, isPickingReferences } = this.view
    if (!channel || this.isSilent || !isPickingReferences) return
    const { text, caret, anchor, selected, formula } = cellEditor
    const span = formula?.result.activeCall?.argumentSpans
    const [first, end] = [span?.[0], span?.at(-1)]
    this.isPending = true
    this.last = {
      type: 'ExternalChangeSelection',
      id: channel.documentId,
      formulaText: text.slice(1),
      sheetName: workbook.activeSheet?.name ?? '',
      documentName: channel.documentName,
      selectionBegin: anchor === undefined ? -1 : selected.start,
      selectionEnd: anchor === undefined ? -1 : selected.end,
      argumentsStart: first ? first.start + 1 : caret,
      argumentsLength: first && end ? end.end - first.start : 0,
      caret,
      path: channel.getPath(),
    }
    channel.send(this.last)
  }

  private receive(message: unknown): void {
    if (!isMessage(message)) return
    this.last = message
    this.isPending = true
  }

  private onVisibilityChange(isHidden: boolean): void {
    const { cellEditor } = this.view
    if (!this.isPending) return
    if (isHidden) {
      if (cellEditor.isOpen) closeCellEditor(this.view)
    } else if (cellEditor.isOpen) {
      this.acceptFormula()
    } else {
      this.openEditorFromMessage()
    }
  }

  openEditorFromMessage(): void {
    if (!channel || this.view.cellEditor.isOpen) return
    openCellEditor(this.view, { text: `=${this.last?.formulaText ?? ''}` }, isOpen => isOpen && this.acceptFormula())
  }

  /** Replaces the edited text with the formula from the other window. The cell is not written yet. */
  private acceptFormula(): void {
    const { last } = this
    const { cellEditor } = this.view
    if (!last) return
    this.isSilent = true
    try {
      replaceText(cellEditor, 0, cellEditor.text.length, `=${last.formulaText}`)
      if (last.selectionBegin < 0) cellEditor.moveTo(last.caret)
      else cellEditor.select(last.selectionBegin, Math.min(last.selectionEnd, cellEditor.text.length))
    } finally {
      this.isSilent = false
    }
  }
}

const numberFields = ['selectionBegin', 'selectionEnd', 'argumentsStart', 'argumentsLength', 'caret'] as const
const textFields = ['id', 'formulaText', 'sheetName', 'documentName'] as const

function isMessage(message: unknown): message is ExternalSelectionMessage {
  if (typeof message !== 'object' || message === null) return false
  const field = (name: string): unknown => Reflect.get(message, name)
  return (
    field('type') === 'ExternalChangeSelection' &&
    numberFields.every(name => Number.isSafeInteger(field(name))) &&
    textFields.every(name => typeof field(name) === 'string')
  )
}
