/*
 * Runs changeOutlineLevel on small outlines whose paragraphs hold just a style id, then reads the
 * levels back through the styles. The document counts its actions, which tells a refused change
 * from one that ran.
 */
import { expect, test } from 'vitest'
import { CStyleCollection } from '../styles/style-collection'
import { changeOutlineLevel } from './outline-levels'

// In the first row, the heading at index 1 takes index 2 along and stops before index 3, which has
// level 1 again. In the second, 8 + 1 is no level, so the subheadings keep their styles.
test.each([
  // levels           heading   direction  afterwards, and the actions
  ['0 1 2 1 0 1', 1, 'raise', '0 0 1 1 0 1', 1],
  ['7 8 8 7', 0, 'lower', '8 8 8 7', 1],
  ['0 1', 0, 'raise', '0 1', 0],
  ['8 8', 0, 'lower', '8 8', 0],
  ['0 1', 2, 'lower', '0 1', 0],
  // The paragraph with level 5 is locked by another user.
  ['0 1 1 5', 2, 'lower', '0 1 1 5', 0],
] as const)(
  'in an outline with the levels %s, at heading %i (counted from 0), the action "%s" gives the levels %s',
  (levels, index, direction, expected, expectedActions) => {
    const styles = new CStyleCollection()
    const outline = levels.split(' ').map(text => ({
      level: Number(text),
      paragraph: {
        styleId: styles.headingStyleId(Number(text)),
        setParagraphStyle(styleId: string) {
          this.styleId = styleId
        },
      },
    }))
    let actions = 0
    changeOutlineLevel(
      {
        styles,
        outline,
        areLocked: paragraphs => outline.some(({ level, paragraph }) => level === 5 && paragraphs.includes(paragraph)),
        runAction(_, change) {
          actions++
          change()
        },
      },
      index,
      direction,
    )
    const after = outline.map(({ paragraph }) => styles.get(paragraph.styleId)?.props.ParaPr.outlineLevel)
    expect(after.join(' ')).toBe(expected)
    expect(actions).toBe(expectedActions)
  },
)
