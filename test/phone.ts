import { vi } from 'vitest'

export class TestPhone {
  private type = 'text'
  /** Content that was copied last, as HTML or plain text. */
  clip = ''

  /** Puts content on the clipboard, as another program would. */
  copy(type: string, clip: string): void {
    Object.assign(this, { type, clip })
  }

  /** Removes the editor's own data from the copied HTML, as other programs do. */
  dropPayload(): void {
    this.clip = this.clip.replace(/ class="[^"]*"/, '')
  }

  answer(): string {
    return JSON.stringify({ type: this.type, txt: this.clip })
  }
}

/** Simulates the app, with a single clipboard that all pages of the phone share. */
export function installTestPhone(): TestPhone {
  const phone = new TestPhone()
  vi.stubGlobal('MirvaleExt', {
    supportNativeClipboard: () => true,
    getClipboardData: () => phone.answer(),
    setClipboardData: (type: string, text: string, html: string) => phone.copy(type, type === 'html' ? html : text),
  })
  return phone
}
