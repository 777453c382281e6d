/** The editor frame as its host page sees it. */

/** What the host page asks of the extension object in the editor frame. */
export interface MirvaleExt {
  onKeyboardVisible(visible: boolean): void
  onRequestDownloadFinished(address: string): void
  onSave2AppFinished(code: number): void
  /** `isFinal` when the user leaves the editor afterwards. */
  request2Save(callback: (code: number) => void, isFinal?: boolean): void
  goBack(): void
  getSheetsInfo(): string | null
  getDocumentHead(maxLen?: number): string
  pop_tryClose(): number
  focusInput(): void
}

interface EditorFrame {
  readonly element: HTMLIFrameElement | null
  readonly window: Window | null
  /** Null for a frame that this page may not look into. */
  readonly document: Document | null
  /** Null until the frame says that it is ready. */
  readonly extension: MirvaleExt | null
}

/** The frame that the embedding object has put into this page. */
export function findEditorFrame(): EditorFrame {
  const element = document.querySelector<HTMLIFrameElement>('iframe[name="frameEditor"]')
  const frameWindow: (Window & { MirvaleExt?: MirvaleExt }) | null = element?.contentWindow ?? null
  const frameDocument = element?.contentDocument ?? null
  return {
    element,
    window: frameWindow,
    document: frameDocument,
    extension: (frameDocument && frameWindow?.MirvaleExt) ?? null,
  }
}
