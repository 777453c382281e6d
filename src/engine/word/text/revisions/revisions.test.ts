/*
 * Tests how tracked insertions, deletions, formatting changes and moves are made, listed, accepted
 * and rejected in a paragraph. Most cases write the paragraph as a short string:
 * reviewedParagraph() turns its signs into runs with review info, an operation changes them, and
 * review() turns the result back into a string to compare. describe() adds the view with cursor,
 * selection and move marks. The operations read the shared trackChanges object, so its state has
 * to be right before a paragraph is edited.
 */
import { beforeEach, expect, test } from 'vitest'
import { CInlineContainer } from '../containers/inline-container'
import { RunElementKind, type ParagraphItem } from '../item-contract'
import { TestContainer } from '../paragraph/container.test-model'
import { isTextRun } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { endRunOf, runsOf } from '../paragraph/paragraph-content'
import { applyRunProps } from '../paragraph/paragraph-run-props'
import { selectAll } from '../cursor/paragraph-selection'
import { removeAtCursor } from '../typing/typing'
import { c_oZylRevisionsMove, CReviewInfo, ReviewType } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import { trackChanges } from '../props/track-changes-state'
import { markMoveFromRange } from './move-ranges'
import { acceptRevisions, rejectRevisions } from './paragraph-revisions'
import { c_oZylRevisionsChangeType, type Revision } from './revision'
import { collectRevisions } from './revisions-collector'
import { deleteCharCluster, setReviewType } from './run-revisions'

const { TextAdd, TextRem, TextPr, ParaAdd, MoveMark } = c_oZylRevisionsChangeType

beforeEach(() => {
  // trackChanges is one object for the whole module, and tests switch `isOn` off or set `move`.
  // Without this reset, a move left by one test would mark later deletions as moved text.
  Object.assign(trackChanges, { isOn: true, userId: 'me', userName: 'Me', move: undefined })
})

/**
 * Builds a paragraph from text with tracked changes. `+…+` was added by the current user, `*…*` was added by another
 * user, and `-…-` was removed by another user.
 */
function reviewedParagraph(notation: string): CParagraph {
  // Tracking is off during the build, so the review info comes from the loop below and not from
  // inserting the text.
  trackChanges.isOn = false
  const paragraph = textParagraph(notation.replace(/[+*-]/g, '/'), { parent: new TestContainer() })
  trackChanges.isOn = true
  // Each of these characters begins a new run.
  let state = ''
  // One state per run, in text order. A sign switches its state on, and the same sign switches it
  // off again, while `/`, `{` and `}` start a run that keeps the current state. For "a+b+-c-d" the
  // states are '', '+', '', '-', '', where the third belongs to the empty run between `+` and `-`.
  const states = [
    '',
    ...(notation.match(/[+*/{}-]/g) ?? []).map(sign => {
      if ('+*-'.includes(sign)) state = state === sign ? '' : sign
      return state
    }),
  ]
  for (const [i, run] of [...runsOf(paragraph)].entries()) {
    const sign = states[i]
    const Type = sign === '-' ? ReviewType.Removed : ReviewType.Added
    // The index of the run serves as its date, so a test can tell which of several joined runs a
    // date came from. Runs without a sign get no review info.
    if (sign) run.reviewInfo = new CReviewInfo({ Type, UserId: sign === '+' ? 'me' : 'you', DateTime: i }).share()
  }
  return paragraph
}

/**
 * Returns the text in the notation of reviewedParagraph(). Text that the current user has removed is enclosed in `~`.
 */
function review(paragraph: CParagraph): string {
  const signOf = (item: ParagraphItem): string => {
    // Empty runs get no sign. Otherwise a run left over from splitting would put stray signs into
    // the result.
    const info = isTextRun(item) && !item.isEmpty() ? item.reviewInfo : undefined
    if (!info?.Type) return ''
    return info.Type === ReviewType.Added ? (info.isCurrentUser() ? '+' : '*') : info.isCurrentUser() ? '~' : '-'
  }
  const textOf = (items: readonly ParagraphItem[]): string =>
    items
      .map(item => {
        if (item instanceof CInlineContainer) return `{${textOf(item.content)}}`
        // Elements without a code point, such as the paragraph end, add nothing to the text.
        const text = isTextRun(item) ? item.elements.flatMap(({ codePoint }) => codePoint ?? []) : []
        return signOf(item) + String.fromCodePoint(...text) + signOf(item)
      })
      .join('')
  // Runs are enclosed one by one, so neighbours of the same kind give "~b~~c~". Dropping the
  // doubled signs makes that "~bc~", and the result doesn't depend on how the text is split into
  // runs.
  return textOf(paragraph.content).replace(/\+\+|\*\*|--|~~/g, '')
}

// The cases differ in who added the text. The user's own addition really disappears ("a+bc+|d"
// loses its c), another user's addition stays and is marked, and text already removed is skipped
// to reach the next character.
test.each([
  // before        key           after, with the cursor
  ['ab|c', 'backwards', 'a~b~c', 'a|bc'],
  ['a|bc', 'forwards', 'a~b~c', 'ab|c'],
  ['ab-c-|d', 'backwards', 'a~b~-c-d', 'a|bcd'],
  ['a|-b-cd', 'forwards', 'a-b-~c~d', 'abc|d'],
  ['a+bc+|d', 'backwards', 'a+b+d', 'ab|d'],
  ['a*bc*|d', 'backwards', 'a*b*~c~d', 'ab|cd'],
  ['a[b+c+d]|e', 'backwards', 'a~bd~e', 'a|bde'],
  ['[a{bc}d]|', 'backwards', '~a~{~bc~}~d~', '|a{bc}d'],
  ['a|e\u0301\u0323b', 'forwards', 'a~e\u0301\u0323~b', 'ae\u0301\u0323|b'],
] as const)('deleting in %j %s with change tracking gives %j', (before, direction, after, cursor) => {
  const paragraph = reviewedParagraph(before)
  removeAtCursor(paragraph, direction)
  // describe() still contains text that is merely marked as removed, so its string also shows
  // where the cursor landed relative to that text.
  expect([review(paragraph), describe(paragraph)]).toEqual([after, cursor])
})

// With a selection, just the selected part is decided. In "a+b[c+-d]|e-f", accepting makes c
// ordinary text and drops d, while b stays an addition and e stays a removal.
test.each<[string, 'TextAdd' | 'TextRem' | 'any', string, string]>([
  // before        filter     accepted       rejected
  ['a+b+-c-d', 'any', 'abd', 'acd'],
  ['a+b+-c-d', 'TextAdd', 'ab-c-d', 'a-c-d'],
  ['a+b+-c-d', 'TextRem', 'a+b+d', 'a+b+cd'],
  ['a+b[c+-d]|e-f', 'any', 'a+b+c-e-f', 'a+b+d-e-f'],
  ['a+b[c]|d+e', 'TextAdd', 'a+b+c+d+e', 'a+bd+e'],
  ['a+b[c]|d+e', 'TextRem', 'a+bcd+e', 'a+bcd+e'],
  ['{-a-}b', 'any', 'b', '{a}b'],
])(
  'in %j, accepting changes of the kind %s gives %j, and rejecting them gives %j',
  (before, name, accepted, rejected) => {
    const kind = name === 'any' ? undefined : c_oZylRevisionsChangeType[name]
    const results = [acceptRevisions, rejectRevisions].map(decide => {
      // A decision changes the paragraph, so accepting and rejecting each start from a fresh one.
      const paragraph = reviewedParagraph(before)
      // Without a selection the whole paragraph must be requested, because a run with an empty
      // selection is otherwise left as it is.
      decide(paragraph, { kind, isWhole: !paragraph.selection.isUsed })
      return review(paragraph)
    })
    expect(results).toEqual([accepted, rejected])
  },
)

test('rejecting a formatting change restores the formatting, also that of the end mark', () => {
  // The results come in pairs of accept and reject, for no filter, TextPr and TextAdd. Each result
  // has one entry for the text and one for the end mark. TextAdd doesn't match a formatting
  // change, so that pair stays tracked.
  const looks = [undefined, TextPr, TextAdd].flatMap(kind =>
    [acceptRevisions, rejectRevisions].map(decide => {
      const paragraph = reviewedParagraph('ab')
      selectAll(paragraph)
      applyRunProps(paragraph, { Bold: true })
      decide(paragraph, { kind })
      return [...runsOf(paragraph)].flatMap(({ pr, elements }) =>
        elements.length > 0 ? `${pr.Bold ? 'bold' : 'plain'}${pr.PrChange ? ', tracked' : ''}` : [],
      )
    }),
  )
  const tracked = ['bold, tracked', 'bold, tracked']
  const [bold, plain] = [
    ['bold', 'bold'],
    ['plain', 'plain'],
  ]
  expect(looks).toEqual([bold, plain, bold, plain, tracked, tracked])
})

test('rejecting the removal of text that another user has added makes it an addition again', () => {
  const paragraph = reviewedParagraph('a*b*|c')
  removeAtCursor(paragraph, 'backwards')
  // Both passes work on the same paragraph. The first rejects the removal and brings back the
  // remembered addition with its original user, hence `*` and not `+`. The second rejects that
  // addition, which takes b out.
  const seen = [1, 2].map(() => {
    rejectRevisions(paragraph, { isWhole: true })
    return review(paragraph)
  })
  expect(seen).toEqual(['a*b*c', 'ac'])
})

test('the end mark of the last paragraph is never tracked', () => {
  const [last, first] = [reviewedParagraph('a'), reviewedParagraph('b')]
  // setReviewType() looks at `next` to find out whether a paragraph is the last one. Here `first`
  // has a successor and `last` has none, so the same call has an effect on just one of them.
  Object.assign(first, { next: last })
  const types = [first, last].map(paragraph => {
    const run = endRunOf(paragraph)
    if (run) setReviewType(run, ReviewType.Added)
    return run?.reviewType
  })
  expect(types).toEqual([ReviewType.Added, ReviewType.Common])
})

test('deleting a character also deletes its accents in the following runs', () => {
  const paragraph = reviewedParagraph('ae/\u0301/\u0323b')
  const [run] = runsOf(paragraph)
  if (!run) throw new Error('There is a run')
  // The letter and its accents lie in three runs. The e is split off from "ae" and the second
  // accent from "b", so `run` holds only "a" afterwards.
  const place = deleteCharCluster(run, 1)
  expect(review(paragraph)).toBe('a~e\u0301\u0323~b')
  // Behind the last element of a run there is no character to delete, so the place comes back
  // unchanged.
  expect(deleteCharCluster(place.run, place.run.elements.length)).toEqual(place)
  trackChanges.isOn = false
  // With tracking off, a is really taken out. The e after it is no accent, so the deletion stops
  // there.
  deleteCharCluster(run, 0)
  expect(review(paragraph)).toBe('~e\u0301\u0323~b')
})

test('neighbouring changes of the same kind and user are listed as one change', () => {
  const paragraph = reviewedParagraph('a+b/c+*d*{*e*}-f-[g]|')
  applyRunProps(paragraph, { Bold: true })
  // Any successor will do to make the end mark trackable, even the paragraph itself.
  Object.assign(paragraph, { next: paragraph })
  const end = endRunOf(paragraph)
  if (end) setReviewType(end, ReviewType.Added)
  const revisions: Revision[] = []
  const list = { addRevision: (revision: Revision) => void revisions.push(revision), getRevisions: () => revisions }
  // The joined changes cross run borders and also the border of the container: d lies outside the
  // braces and e inside, yet they form one entry.
  collectRevisions(paragraph, { ...list, reportMoveMark() {}, reviewMoveMarks() {} })
  const seen = revisions.map(revision => {
    const value = 'value' in revision ? revision.value : undefined
    return [revision.kind, revision.userId, value instanceof CRunProps ? Object.keys(value.toObject()) : value]
  })
  expect(seen).toEqual([
    [TextAdd, 'me', ['bc']],
    [TextAdd, 'you', ['de']],
    [TextRem, 'you', ['f']],
    [TextPr, 'me', ['Bold', 'BoldCS']],
    [ParaAdd, 'me', undefined],
  ])
  // The date of the second joined run.
  expect(revisions[0]?.date).toBe(2)
})

test('accepting a move removes the moved text with its marks, and no other change', () => {
  const paragraph = reviewedParagraph('a[bc]|d+e+')
  // While a move is set, removed text is stamped with its direction. The MoveMark filter later
  // compares the user and direction of the change with this same object, so it must still be set
  // when the move is accepted.
  trackChanges.move = { name: 'move1', userId: 'me', isFrom: true }
  markMoveFromRange(paragraph, 'end', 'move1')
  markMoveFromRange(paragraph, 'start', 'move1')
  expect(describe(paragraph)).toBe('a<moveMark>[bc]|<moveMark>de')
  removeAtCursor(paragraph, 'backwards')
  expect(paragraph.content.find(item => isTextRun(item) && item.reviewType === ReviewType.Removed)).toMatchObject({
    reviewInfo: { MoveType: c_oZylRevisionsMove.MoveFrom },
  })
  acceptRevisions(paragraph, { kind: MoveMark, isWhole: true })
  expect(describe(paragraph).replace('|', '')).toBe('ade')
  // The added e carries no move type, so the filter passes it over and it stays tracked.
  expect(review(paragraph)).toBe('ad+e+')
})

test('the end of a move that includes a paragraph mark is stored in the run of that mark', () => {
  const paragraph = reviewedParagraph('a[b¶]|')
  markMoveFromRange(paragraph, 'end', 'move1')
  expect(endRunOf(paragraph)?.elements.map(({ kind }) => kind)).toEqual([
    RunElementKind.MoveMark,
    RunElementKind.ParagraphEnd,
  ])
  expect(paragraph.isEmpty()).toBe(false)
})

// The parameter `review` hides the helper of the same name in this test: it is the accepting or
// rejecting function.
test.each([
  ['accepting', acceptRevisions],
  ['rejecting', rejectRevisions],
])('%s all changes leaves no marks of moves', (_, review) => {
  const paragraph = reviewedParagraph('a[b¶]|')
  markMoveFromRange(paragraph, 'end', 'move1')
  markMoveFromRange(paragraph, 'start', 'move1')
  // Makes sure that the marks exist beforehand, since the last check would otherwise pass without
  // anything being removed.
  expect(describe(paragraph, { withRuns: true })).toContain('<moveMark>')
  review(paragraph, { isWhole: true })
  // The length 1 means that the run of the end mark holds nothing but the paragraph end, so the
  // move mark stored there is gone too.
  expect([describe(paragraph).replace(/[[\]|¶]/g, ''), endRunOf(paragraph)?.elements.length]).toEqual(['ab', 1])
})
