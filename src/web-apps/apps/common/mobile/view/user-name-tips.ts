import { ThemeColor } from '../utils/theme-color'

export interface LabelColor {
  get_r(): number
  get_g(): number
  get_b(): number
}

interface Tip {
  readonly userId: string
  readonly name: string
  /** Horizontal position of the user's cursor in the editing area, in pixels. */
  readonly x: number
  /** Vertical position of the user's cursor in the editing area, in pixels. */
  readonly y: number
  readonly color: LabelColor
}

const HEIGHT_ABOVE = 20

/** Labels that show the names of other users beside their cursors. */
export class UserNameTips {
  private readonly area: HTMLElement
  private readonly labels = new Map<string, HTMLElement>()

  constructor(area: HTMLElement) {
    this.area = area
  }

  show({ userId, name, x, y, color }: Tip): void {
    const label = this.labels.get(userId) ?? document.createElement('div')
    this.labels.set(userId, label)
    label.className = 'username-tip active'
    label.textContent = name
    label.style.background = `#${ThemeColor.getHexColor(color.get_r(), color.get_g(), color.get_b())}`
    this.area.append(label)
    const fits = x + label.offsetWidth <= window.innerWidth
    label.style.left = `${fits ? x : x - label.offsetWidth}px`
    label.style.top = `${y - HEIGHT_ABOVE}px`
  }

  hide(userId: string): void {
    this.labels.get(userId)?.remove()
    this.labels.delete(userId)
  }
}
