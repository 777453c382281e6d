import { nextStep, previousStep } from './show-steps'
import type { SlideShowPlayer } from './slide-show-player'

/** The numbers that keys have. */
export const ShowKey = { PageUp: 33, PageDown: 34 } as const

const [Tab, Enter] = [9, 13]

const steps: ReadonlyMap<number, (player: SlideShowPlayer) => void> = new Map([
  // Space, page down, right, down
  ...[32, ShowKey.PageDown, 39, 40].map(code => [code, nextStep] as const),
  // Page up, left, up
  ...[ShowKey.PageUp, 37, 38].map(code => [code, previousStep] as const),
  // Home, End
  [36, player => player.showWanted(player.slides[0])],
  [35, player => player.showWanted(player.slides.at(-1))],
  // Escape
  [27, player => player.escape()],
])

/** The digit on a key, or on one beside the letters. */
function digitOf(code: number): number | undefined {
  const digit = code - (code >= 96 ? 96 : 48)
  return digit >= 0 && digit <= 9 ? digit : undefined
}

/** The keys of a show. Digits and Enter lead to the slide with that number. */
export class ShowKeys {
  private readonly player: SlideShowPlayer
  private digits = ''

  constructor(player: SlideShowPlayer) {
    this.player = player
  }

  /** True when the key means something in a show. */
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
    // It would lead out of the show, and all other keys with it.
    if (code === Tab) return true
    if (code !== Enter) {
      const step = steps.get(code)
      step?.(player)
      return step !== undefined
    }
    const { slides } = player.presentation
    if (digits === '') nextStep(player)
    else player.showWanted(slides[Math.min(Math.max(Number(digits), 1), slides.length) - 1])
    return true
  }
}
