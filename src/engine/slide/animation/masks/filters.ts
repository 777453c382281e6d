/*
 * Finds the mask that belongs to the name of a filter. Masks with fixed names are built once, when
 * the module loads, and shared by later lookups, while a wheel is built at each lookup because its
 * number of spokes is part of the name. What differs between frames reaches a mask through its
 * arguments.
 */
import * as forms from './mask-forms'

/**
 * Keys must be in lower case and without spaces, because `findMask` changes names to that form. A
 * key such as "barn(inVertical)" would never be found.
 */
const masks: ReadonlyMap<string, forms.Mask> = new Map([
  ['checkerboard(across)', forms.checkerboard(true)],
  ['checkerboard(down)', forms.checkerboard(false)],
  ['randombar(horizontal)', forms.randomBars(false)],
  ['randombar(vertical)', forms.randomBars(true)],
  ['wedge', forms.wedge],
  ['dissolve', forms.dissolve],
  ['circle(in)', forms.aroundMiddle(forms.circle, 'in')],
  ['circle(out)', forms.aroundMiddle(forms.circle, 'out')],
  ['diamond(in)', forms.aroundMiddle(forms.diamond, 'in')],
  ['diamond(out)', forms.aroundMiddle(forms.diamond, 'out')],
  ['box(in)', forms.aroundMiddle(forms.box, 'in')],
  ['box(out)', forms.aroundMiddle(forms.box, 'out')],
  ['plus(in)', forms.plusShrinking],
  ['plus(out)', forms.plusGrowing],
  ['strips(downleft)', forms.revealing(forms.fromTopRight)],
  ['strips(downright)', forms.revealing(forms.fromTopLeft)],
  ['strips(upleft)', forms.revealing(forms.fromBottomRight)],
  ['strips(upright)', forms.stripsUpRight],
  ['wipe(left)', forms.bands(true, forms.fromStart)],
  ['wipe(right)', forms.bands(true, forms.fromEnd)],
  ['wipe(up)', forms.bands(false, forms.fromStart)],
  ['wipe(down)', forms.bands(false, forms.fromEnd)],
  ['blinds(horizontal)', forms.bands(false, forms.blinds)],
  ['blinds(vertical)', forms.bands(true, forms.blinds)],
  ['barn(invertical)', forms.bands(true, forms.fromEdges)],
  ['barn(outvertical)', forms.bands(true, forms.fromMiddle)],
  ['barn(inhorizontal)', forms.bands(false, forms.fromEdges)],
  ['barn(outhorizontal)', forms.bands(false, forms.fromMiddle)],
  ['slide(fromleft)', forms.sliding(-1, 0)],
  ['slide(fromright)', forms.sliding(1, 0)],
  ['slide(fromtop)', forms.sliding(0, -1)],
  ['slide(frombottom)', forms.sliding(0, 1)],
])

/**
 * Returns the mask of a filter such as "wipe(left)". Returns undefined for "fade" and unknown filters, which only
 * change the opacity.
 */
export function findMask(filter: string): forms.Mask | undefined {
  const name = filter.toLowerCase().replaceAll(' ', '')
  // This is text, so "0" counts as found too, and `forms.wheel` turns it into one spoke. It also
  // limits large numbers to 100.
  const spokes = /^wheel\((\d+)\)$/.exec(name)?.[1]
  return spokes ? forms.wheel(Number(spokes)) : masks.get(name)
}
