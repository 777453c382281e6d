/** Access to the editor frame from its host page. */

/** Extension object in the editor frame, with the functions that the host page calls. */
export interface MirvaleExt {
  onKeyboardVisible(visible: boolean): void
  onRequestDownloadFinished(address: string): void
  onSave2AppFinished(code: number): void
  /** Saves the document. `isFinal` is true if the user leaves the editor afterwards. */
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
  /** Null if this page has no access to the frame. */
  readonly document: Document | null
  /** Null until the frame is ready. */
  readonly extension: MirvaleExt | null
}

/** Returns the frame that the embedding script has added to this page. */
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
