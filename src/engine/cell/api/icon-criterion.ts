import { ScriptObject } from '../../common/scripting/script-object'
import { CondIcon } from '../model/conditional/icon-set'
import { iconNamed } from './condition-names'
import type { ApiFormatCondition } from './format-condition'

/** A threshold of an icon set, and the icon that stands for what has reached it. */
export class ApiIconCriterion extends ScriptObject {
  private readonly condition: ApiFormatCondition
  private readonly index: number

  constructor(condition: ApiFormatCondition, index: number) {
    super()
    this.condition = condition
    this.index = index
  }

  /** "xl3Arrows.2" is the second icon of that set. Only where the rule has icons of its own choice. */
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
