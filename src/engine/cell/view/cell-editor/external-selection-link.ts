/** A formula that is edited here can take its references from another window of the host, as long as it shows that one. */
import type { BookView } from '../book/book-view'
import { closeCellEditor, openCellEditor } from '../book/cell-editing'
import { replaceText } from './editor-text'

/** The edited formula as one window tells it to the other. Places count in the text with its "=". */
export interface ExternalSelectionMessage {
  readonly type: 'ExternalChangeSelection'
  /** Of the sender's document. */
  readonly id: string
  /** Without "=". */
  readonly formulaText: string
  readonly sheetName: string
  readonly documentName: string
  /** -1 without a selection. */
  readonly selectionBegin: number
  readonly selectionEnd: number
  readonly argumentsStart: number
  readonly argumentsLength: number
  readonly caret: number
  /** Null unless the document is a file of this machine. */
  readonly path: string | null
}

/** The way to the other windows, which a host gives that shows several. It checks who sends. */
interface ExternalSelectionChannel {
  readonly documentId: string
  readonly documentName: string
  getPath(): string | null
  send(message: ExternalSelectionMessage): void
  /** Answers how to stop. */
  listen(receive: (message: unknown) => void): () => void
}

/** The page that shows this window. */
type LinkedPage = Pick<EventTarget, 'addEventListener'> & {
  readonly hidden: boolean
  readonly defaultView: Pick<EventTarget, 'addEventListener'> | null
}

let channel: ExternalSelectionChannel | undefined

export function registerExternalSelectionChannel(given: ExternalSelectionChannel | undefined): void {
  channel = given
}

export class ExternalSelectionLink {
  private readonly view: BookView
  private last: ExternalSelectionMessage | undefined
  /** Another window takes part in the edited formula. */
  private isPending = false
  private isSilent = false
  private readonly stop = new AbortController()

  constructor(view: BookView) {
    this.view = view
  }

  /** Does nothing unless a host has registered a channel. */
  initLink(page: LinkedPage): void {
    if (!channel) return
    const { signal } = this.stop
    const stopListening = channel.listen(message => this.receive(message))
    signal.addEventListener('abort', stopListening)
    page.addEventListener('visibilitychange', () => this.onVisibilityChange(page.hidden), { signal })
    const keepPage = (event: Event): void => {
      if (this.isPending) event.preventDefault()
    }
    page.defaultView?.addEventListener('beforeunload', keepPage, { signal })
  }

  remove(): void {
    this.stop.abort()
  }

  /** After each change of the edited formula or its selection. */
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
      this.takeFormula()
    } else {
      this.openEditorFromMessage()
    }
  }

  openEditorFromMessage(): void {
    if (!channel || this.view.cellEditor.isOpen) return
    openCellEditor(this.view, { text: `=${this.last?.formulaText ?? ''}` }, isOpen => isOpen && this.takeFormula())
  }

  /** What the other window has made of the formula is a text until the user writes the cell. */
  private takeFormula(): void {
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
