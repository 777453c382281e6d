import { vi } from 'vitest'

export class TestPhone {
  private type = 'text'
  /** What was copied last: HTML, or text alone. */
  clip = ''

  /** As another program does it. */
  copy(type: string, clip: string): void {
    Object.assign(this, { type, clip })
  }

  /** Other programs leave out the payload. */
  dropPayload(): void {
    this.clip = this.clip.replace(/ class="[^"]*"/, '')
  }

  answer(): string {
    return JSON.stringify({ type: this.type, txt: this.clip })
  }
}

/** Plays the app, with the one clipboard that all pages of a phone share. */
export function installTestPhone(): TestPhone {
  const phone = new TestPhone()
  vi.stubGlobal('MirvaleExt', {
    supportNativeClipboard: () => true,
    getClipboardData: () => phone.answer(),
    setClipboardData: (type: string, text: string, html: string) => phone.copy(type, type === 'html' ? html : text),
  })
  return phone
}
