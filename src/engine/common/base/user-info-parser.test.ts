import { expect, test } from 'vitest'
import { UserInfoParser } from './user-info-parser'

const ann = 'Sales\u2063Ann'
const bob = 'Bob'

test('the shown name leaves out the group', () => {
  expect([ann, bob, '\u2063Cid', ''].map(UserInfoParser.getParsedName)).toEqual(['Ann', 'Bob', 'Cid', ''])
})

test('lists of groups decide, "" admits authors without one, a missing list admits all', () => {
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
  expect(admitted()).toEqual([[ann], [ann, bob], [bob], []])
})
