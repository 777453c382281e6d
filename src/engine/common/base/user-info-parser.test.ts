/*
 * Checks how group and name are joined and split, and how group lists limit access. The lists are
 * shared module state, so the last test checks the unrestricted default before it sets them.
 */
import { expect, test } from 'vitest'
import { UserInfoParser } from './user-info-parser'

const ann = 'Sales\u2063Ann'
const bob = 'Bob'

test('removes the group from the displayed name', () => {
  expect([ann, bob, '\u2063Cid', ''].map(UserInfoParser.getParsedName)).toEqual(['Ann', 'Bob', 'Cid', ''])
})

// In the last case the name itself contains a separator. The extra one in front marks an empty
// group, so "Sales" stays part of the name.
test.each([
  ['Sales', 'Ann', ann],
  ['', 'Bob', bob],
  ['', ann, `\u2063${ann}`],
])('reads group "%s" and name "%s" from their stored name', (group, name, stored) => {
  const { storedName, getGroup, getParsedName } = UserInfoParser
  expect(storedName(group, name)).toBe(stored)
  expect([getGroup(stored), getParsedName(stored)]).toEqual([group, name])
})

test('a list allows its groups, "" in it allows authors without a group, and a missing list allows everybody', () => {
  const { canEditReview, canViewComment, canEditComment, canDeleteComment } = UserInfoParser
  const admitted = () =>
    [canEditReview, canViewComment, canEditComment, canDeleteComment].map(test => [ann, bob].filter(test))

  expect(admitted()).toEqual([
    [ann, bob],
    [ann, bob],
    [ann, bob],
    [ann, bob],
  ])
  UserInfoParser.setAuthorGroups({
    reviewGroups: ['Sales'],
    commentGroups: { view: ['', 'Sales'], edit: [''], remove: [] },
  })
  // The empty `remove` list admits nobody, unlike a missing one.
  expect(admitted()).toEqual([[ann], [ann, bob], [bob], []])
})
