import { ThemeColor } from '../utils/theme-color'

export interface LabelColor {
  get_r(): number
  get_g(): number
  get_b(): number
}

interface Tip {
  readonly userId: string
  readonly name: string
  /** Where the user's cursor stands, in pixels of the editing area. */
  readonly x: number
  readonly y: number
  readonly color: LabelColor
}

const HEIGHT_ABOVE = 20

/** The names of other users beside their cursors. */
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
