/** Developer page with diagrams in every layout. */

import { installPlatform } from '../../engine/common/base/platform'
import { createDefaultTheme } from '../../engine/common/drawing/format/default-theme'
import type { DrawingParent } from '../../engine/common/drawing/objects/drawing-parent'
import { drawingFields } from '../../engine/common/drawing/objects/drawing-props'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { loadFontsForText } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { createSmartArt, type NewPoint } from '../../engine/common/SmartArts/gallery/create-smart-art'
import { galleryLayouts } from '../../engine/common/SmartArts/gallery/definitions'
import { textOfPoint } from '../../engine/common/SmartArts/text-of-points'
import '../../engine/word/text/registrations'
import { showFigures } from './support/drawing-figures'
import { element } from './support/text-page'

installPlatform(pagePlatform)

/**
 * This is a minimal parent for the diagrams: it gives them a theme for their colours without a
 * real sheet or document.
 */
const sheet: DrawingParent = {
  id: 'diagrams',
  drawingParentKind: 'sheet',
  colorContext: { theme: createDefaultTheme() },
  // Nothing has to react to a change, because show builds and draws all diagrams anew each time.
  onDrawingChanged() {},
}

const count = element('count') as HTMLInputElement
const form = element('form') as HTMLSelectElement
const names = ['Planning', 'Design and first drafts', 'Building', 'Testing', 'Review', 'Delivery']

/**
 * Returns the points of a diagram. Some layouts need one point above all others. In trees, each point has up to three
 * points below it.
 */
function pointsFor(title: string): readonly NewPoint[] {
  // The names start again when they run out: with a count of 8, the last two points are "Planning"
  // and "Design and first drafts". An empty count gives no points.
  const points = Array.from({ length: Number(count.value) }, (_, index) => ({
    text: textOfPoint(names[index % names.length] ?? ''),
    children: [] as NewPoint[],
  }))
  const [first, ...others] = points
  // Layouts with other titles take the flat list. An empty list is returned here too, since it has
  // no point to put on top.
  if (!first || !/Radial|Organisation|Tree/.test(title)) return points
  // In trees, the points at index 0 to 2 of the others go below the first. Index 3 to 5 give 3 - 1
  // + 1 = 3 and go below points[3], and index 6 to 8 go below points[2].
  others.forEach((point, index) => {
    const parent = title === 'Radial cycle' || index < 3 ? first : points[3 - Math.floor(index / 3) + 1]
    parent?.children.push(point)
  })
  // The other points are reached through the children of this one.
  return [first]
}

function show(): void {
  // A value such as "160 90" gives a width of 160 and a height of 90.
  const [width = 0, height = 0] = form.value.split(' ').map(Number)
  showFigures(
    element('diagrams'),
    galleryLayouts.flatMap(({ title }, id) => {
      const diagram = createSmartArt(id, { width, height }, sheet.colorContext, pointsFor(title))
      // An empty array makes flatMap leave out a layout for which no diagram was made.
      if (!diagram) return []
      // The parent is set before the calculation, which can then reach the theme of the sheet.
      drawingFields.parent.put(diagram, sheet)
      drawingFields.deleted.put(diagram, false)
      diagram.recalculate()
      return [[title, diagram] as const]
    }),
  )
}

for (const input of [count, form]) input.addEventListener('input', show)
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
// The first drawing does not wait for fonts. Both font callbacks call show again, which is
// harmless because it replaces all figures.
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView: show })
loadFontsForText('', show)
show()
