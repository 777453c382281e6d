/*
 * Checks which areas a mark hits despite slight overlaps, running each case both upright and
 * turned by 90 degrees.
 */
import { expect, test } from 'vitest'
import { hits, quadOfRect } from './mark-hits'

const area = (left: number, top: number, right: number, bottom: number) => ({ left, top, right, bottom })
const word = area(100, 100, 140, 114)

// The rim is at most a quarter of the height, so 3.5 here: the line below shrinks to start at
// 115.5, past the word's end at 114.
test.each([
  ['the line below', word, area(50, 112, 200, 126), false],
  ['a field whose label ends in its upper edge', word, area(100, 111, 250, 126), false],
  ['a field of several lines, in its first line', word, area(90, 98, 250, 180), true],
  ['a link on a part of the word', word, area(120, 100, 140, 114), true],
  ['the next word', word, area(140, 100, 180, 114), false],
  ['a line whose last letter is narrow', area(197, 100, 200, 114), area(50, 100, 200, 114), true],
  ['an empty area inside', word, area(120, 105, 120, 105), true],
])('a mark hits or misses %s', (_name, mark, object, isHit) => {
  // Moves each corner from (x, y) to (y, -x) and keeps the corner order, which `hits` needs to
  // find both edge directions.
  const turned = ({ left, top, right, bottom }: typeof word) => [top, -left, top, -right, bottom, -left, bottom, -right]
  expect([hits(quadOfRect(mark), quadOfRect(object)), hits(turned(mark), turned(object))]).toEqual([isHit, isHit])
})
