import { nextStep, previousStep } from './show-steps'
import type { SlideShowPlayer } from './slide-show-player'

/** Key codes, as keyboard events report them. */
export const ShowKey = { PageUp: 33, PageDown: 34 } as const

// Codes of keys
const Tab = 9
const Enter = 13

const steps: ReadonlyMap<number, (player: SlideShowPlayer) => void> = new Map([
  // Space, page down, right, down
  ...[32, ShowKey.PageDown, 39, 40].map(code => [code, nextStep] as const),
  // Page up, left, up
  ...[ShowKey.PageUp, 37, 38].map(code => [code, previousStep] as const),
  // Home, End
  [36, player => player.showRequested(player.slides[0])],
  [35, player => player.showRequested(player.slides.at(-1))],
  // Escape
  [27, player => player.escape()],
])

/** Returns the digit on a key of the keyboard or its number pad, or undefined for other keys. */
function digitOf(code: number): number | undefined {
  const digit = code - (code >= 96 ? 96 : 48)
  return digit >= 0 && digit <= 9 ? digit : undefined
}

/** Handles the keys of a show. Digits followed by Enter show the slide with that number. */
export class ShowKeys {
  private readonly player: SlideShowPlayer
  private digits = ''

  constructor(player: SlideShowPlayer) {
    this.player = player
  }

  /**
   * Handles a key. Returns whether the show uses the key. If the other window controls the show, it receives all keys.
   */
  onKey(code: number): boolean {
    const { player, digits } = this
    const { partner } = player
    if (partner?.leads) {
      partner.keyPressed?.(code)
      return true
    }
    const digit = digitOf(code)
    if (digit !== undefined) {
      this.digits += digit
      return true
    }
    this.digits = ''
    // Tab would move the focus out of the show, and later keys would go there too.
    if (code === Tab) return true
    if (code !== Enter) {
      const step = steps.get(code)
      step?.(player)
      return step !== undefined
    }
    const { slides } = player.presentation
    if (digits === '') nextStep(player)
    else player.showRequested(slides[Math.min(Math.max(Number(digits), 1), slides.length) - 1])
    return true
  }
}
