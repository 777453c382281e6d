/*
 * Checks how a relationship turns its written target into the full name of a part, starting from
 * the folder of the source part or from the package root.
 */
import { expect, test } from 'vitest'
import { PackageRelationship } from './package-relationship'

const ofPart = (uri: string, target: string, mode?: string) =>
  new PackageRelationship(undefined, { uri }, 'rId1', 'image', target, mode).fullTarget

test.each([
  ['/xl/worksheets/sheet1.xml', '../media/image1.png', '/xl/media/image1.png'],
  ['/word/document.xml', '../media/image1.png', '/media/image1.png'],
  ['/word/document.xml', 'media/image1.png', '/word/media/image1.png'],
  ['/word/document.xml', '/media/image1.png', '/media/image1.png'],
  ['document.xml', 'image1.png', '/image1.png'],
])('in %s, the target %s means %s', (uri, target, fullTarget) => {
  expect(ofPart(uri, target)).toBe(fullTarget)
})

test('handles relationships of a package and external targets, and rejects targets above the root', () => {
  // Without a part the source is "/", so the target only gains a leading slash.
  expect(new PackageRelationship({}, undefined, 'rId1', 'main', 'word/document.xml')).toMatchObject({
    targetMode: 'Internal',
    fullTarget: '/word/document.xml',
  })
  expect(ofPart('/word/document.xml', '../../site', 'External')).toBe('../../site')
  // The first "../" moves from "/word/" to "/", and the second finds no folder left, so the
  // constructor throws.
  expect(() => ofPart('/word/document.xml', '../../image1.png')).toThrow('internal error when processing relationships')
})
