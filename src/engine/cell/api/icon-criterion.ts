import { CondIcon } from '../model/conditional/icon-set'
import { iconNamed } from './condition-names'
import { ApiThreshold } from './threshold'

/** Threshold of an icon set, with the icon for values that reach it. */
export class ApiIconCriterion extends ApiThreshold {
  /**
   * Sets the icon by a name such as "xl3Arrows.2", which is the second icon of that set. Works only if the rule has
   * custom icons.
   */
  SetIcon(name: unknown): void {
    const icon = typeof name === 'string' ? iconNamed(name) : undefined
    const { index, condition } = this
    if (!icon || !condition.icons?.customIcons) return
    condition.changeIcons(icons => {
      const { customIcons = [] } = icons
      const padded = Array.from({ length: Math.max(customIcons.length, index + 1) }, (_, i) => {
        return customIcons[i] ?? new CondIcon()
      })
      icons.customIcons = padded.with(index, new CondIcon(icon))
    })
  }
}
