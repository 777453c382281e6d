/*
 * Types Unicode math into an equation in a paragraph and compares the objects built from it with a
 * text description. A helper opens the equation and routes each editing step through an undo point
 * in a shared history. Typed, composed and Enter-ended input all pass through that helper, so undo
 * and redo can be checked on the same equation that received the text. Tables of examples fix the
 * expected conversions, and random input checks that no counted letter is lost.
 */
import { beforeEach, expect, it, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { History, useHistory } from '../../../common/base/history/history'
import { resetEngine } from '../../../common/base/reset-engine'
import { CBlockContainer } from '../../blocks/block-container'
import { ContainerInput } from '../../blocks/container-input'
import { setCurrentElement } from '../../blocks/container-selection'
import { addNewParagraph } from '../../blocks/enter-and-delete'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import '../../text/registrations'
import '../all-math'
import { CEquation } from '../equation'
import { mathParagraph } from '../math.test-model'
import { mathInput } from './math-input-format'
import { describeSlot } from './text-forms.test-model'

/**
 * Replaced before each test and in each round of the random test. The helper reads this variable
 * when a step runs, so its undo points go to the history on which the test calls undo.
 */
let history: History

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  history = useHistory(new History())
})

interface OpenEquation {
  /** Types characters one by one, as a keyboard does. */
  type(text: string): OpenEquation
  /** Inserts all text at once, as keyboards do with composed text. */
  compose(text: string): OpenEquation
  /** Ends the paragraph, which stays the one that `text` reads. */
  pressEnter(): OpenEquation
  /**
   * Objects appear as a name, properties in braces, and arguments in square brackets separated by
   * semicolons. An argument still to be filled in stays blank, as the last one in
   * "NaryOperator{∑}[1; n; ]".
   */
  readonly text: string
}

function openEquation(): OpenEquation {
  const container = new CBlockContainer()
  // Emptied first, so that the math paragraph is at index 0, where `text` looks for it.
  container.takeOut(0, container.content.length)
  container.putIn(0, [mathParagraph('a$|$b', container)])
  setCurrentElement(container, 0)
  const input = new ContainerInput({
    current: () => container,
    // A conversion that runs as its own step gets its own undo point, separate from that of the
    // typed character.
    runUndoStep(_, step) {
      history.createPoint()
      step()
      return true
    },
  })
  return {
    type(text) {
      for (const character of text) input.replaceAroundCaret(0, 0, character, 0)
      return this
    },
    compose(text) {
      input.replaceAroundCaret(0, 0, text, text.length)
      input.endComposition()
      return this
    },
    pressEnter() {
      // The point is created before the paragraph ends, so one undo takes back both the new
      // paragraph and the conversion that Enter causes.
      history.createPoint()
      addNewParagraph(container)
      return this
    },
    // Looks up the equation again on each read, so the result is current after undo and redo.
    // Without an equation it is an empty string.
    get text() {
      const [paragraph] = container.content
      const equation = paragraph && isParagraph(paragraph) && paragraph.content.find(item => item instanceof CEquation)
      return equation instanceof CEquation ? describeSlot(equation.root) : ''
    },
  }
}

// In "a/b+c/d=" the "+" builds the first fraction and the "=" the second, and both signs stay. A
// space that builds something disappears, but "1 / 2 " builds nothing and keeps its spaces. A
// point after a digit waits for the next character: in "3.14/2.5 " it is a decimal point, while in
// "a^2.b" the "b" shows that the script ended before it.
test.each([
  ['x=(-b±√(b^2-4ac))/2a ', 'x=Fraction[-b±Radical[; Script{Super}[b; 2]-4ac]; 2a]'],
  ['E=mc^2 +1', 'E=Script{Super}[mc; 2]+1'],
  ['a/b+c/d=', 'Fraction[a; b]+Fraction[c; d]='],
  ['x_a^b c', 'SubSup[x; a; b]c'],
  ['∑_(k=0)^n a_k ', 'NaryOperator{∑}[k=0; n; Script[a; k]]'],
  ['∫_0^1▒x', 'NaryOperator{∫}[0; 1; x]'],
  ['sin θ', 'Function[sin; θ]'],
  ['f(x)=1/2', 'fDelimiter[x]=1/2'],
  ['(a+b)/(c+d) ', 'Fraction[a+b; c+d]'],
  ['√(1+√(1+x)) ', 'Radical[; 1+Radical[; 1+x]]'],
  ['■(1&2@3&4) ', 'Matrix[1; 2; 3; 4]'],
  ['e^-x ', 'Script{Super}[e; -x]'],
  ['(_a^b)x ', 'SubSup{Pre}[x; a; b]'],
  ['\\alpha +\\beta /\\gamma ', 'α+β/γ'],
  ['\\sqrt(x+1) ', 'Radical[; x+1]'],
  ['x\\hat y', 'Accent{\u0302}[x]y'],
  ['a->b<=c', 'a→b≤c'],
  ['x/\\in A', 'x∉A'],
  ['\\quadratic ', 'x=Fraction[-b±Radical[; Script{Super}[b; 2]-4ac]; 2a]'],
  ['1 / 2 ', '1 / 2 '],
  ['x=3.14/2.5 ', 'x=Fraction[3.14; 2.5]'],
  ['x^1.5 +√1.5 ', 'Script{Super}[x; 1.5]+Radical[; 1.5]'],
  ['a^2.b/2.=x_1. ', 'Script{Super}[a; 2].Fraction[b; 2].=Script[x; 1]. '],
  ['(1/2,3/4) ', 'Delimiter[Fraction[1; 2],Fraction[3; 4]]'],
  // Examples from the page for inserting an equation.
  ['x_1 ', 'Script[x; 1]'],
  ['\\sqrt x ', 'Radical[; x]'],
  ['\\sqrt(3&x) ', 'Radical{WithDegree}[3; x]'],
  ['\\sum_1^n ', 'NaryOperator{∑}[1; n; ]'],
  ['\\int_0^1 ', 'NaryOperator{∫}[0; 1; ]'],
  ['lim_(x->0) ', 'Function[Limit[lim; x→0]; ]'],
  ['\\matrix(a&b@c&d) ', 'Matrix[a; b; c; d]'],
  ['{\\eqarray(x&=1@y&=2)\\close ', 'Delimiter{{ .}[EquationArray[x&=1; y&=2]]'],
  ['a)b/c ', 'a)Fraction[b; c]'],
  ['√-1 +', 'Radical[; -1]+'],
  ['_92^238 U', 'SubSup{Pre}[U; 92; 238]'],
  ['\\left(a/b\\right) ', 'Delimiter[Fraction[a; b]]'],
  ['\\left[a,b\\right) ', 'Delimiter{[}[a,b]'],
  ['\\left]a,b/c\\right[ ', 'Delimiter{] [}[a,Fraction[b; c]]'],
  ['||x|| ', 'Delimiter{| |}[Delimiter{| |}[x]]'],
  ['P(A|B/C) ', 'PDelimiter[A|Fraction[B; C]]'],
  ['a\\/b c/d ', 'a/b Fraction[c; d]'],
  ['(a\\/b +1) ', 'Delimiter[a/b +1]'],
  ['1/2 1/2 ', 'Fraction[1; 2]Fraction[1; 2]'],
  ["f'(x)/g'(x) ", 'Fraction[Script{Super}[f; ′]Delimiter[x]; Script{Super}[g; ′]Delimiter[x]]'],
  ['d^2 y/dx^2 ', 'Fraction[Script{Super}[d; 2]y; Script{Super}[dx; 2]]'],
  ['P_1(x)/P_2(x) ', 'Fraction[Script[P; 1]Delimiter[x]; Script[P; 2]Delimiter[x]]'],
  ['x^2 (a+b)/2+x^2 ∂u/2 ', 'Fraction[Script{Super}[x; 2]Delimiter[a+b]; 2]+Fraction[Script{Super}[x; 2]∂u; 2]'],
  ['√2√3/2 ', 'Fraction[Radical[; 2]Radical[; 3]; 2]'],
  ['(n+1)!/2 ', 'Fraction[Delimiter[n+1]!; 2]'],
  ['a_1 …a_n /2 ', 'Fraction[Script[a; 1]…Script[a; n]; 2]'],
  ['x^2·y^2•1/2 ', 'Script{Super}[x; 2]·Script{Super}[y; 2]•Fraction[1; 2]'],
  // Closing brackets end the functions and sums inside them.
  ['(sin a/b)/2 ', 'Fraction[Function[sin; Fraction[a; b]]; 2]'],
  ['√(∑_(k=1)^n cos (k+1)) ', 'Radical[; NaryOperator{∑}[k=1; n; Function[cos; Delimiter[k+1]]]]'],
  ['|sin |x||^2 ', 'Script{Super}[Delimiter{| |}[Function[sin; Delimiter{| |}[x]]]; 2]'],
])('converts "%s" while it is typed', (typed, expected) => {
  expect(openEquation().type(typed).text).toBe(expected)
})

it('restores the typed text with one undo', () => {
  const equation = openEquation().type('1+a/b ')
  expect(equation.text).toBe('1+Fraction[a; b]')
  history.undo()
  // The space that triggered the fraction was removed with the conversion, so undoing that step
  // must bring it back too.
  expect(equation.text).toBe('1+a/b ')
  history.redo()
  expect(equation.text).toBe('1+Fraction[a; b]')
})

// The rows have no closing space or operator, so the text stays linear until Enter ends it.
it.each([
  ['E=mc^2', 'E=Script{Super}[mc; 2]'],
  ['1+a/b', '1+Fraction[a; b]'],
  ['∑_1^n', 'NaryOperator{∑}[1; n; ]'],
])('builds up "%s" when Enter ends the paragraph, and undoes both at once', (typed, expected) => {
  const equation = openEquation().type(typed).pressEnter()
  expect(equation.text).toBe(expected)
  history.undo()
  expect(equation.text).toBe(typed)
  history.redo()
  expect(equation.text).toBe(expected)
})

it('builds nothing while equations are typed in LaTeX', () => {
  // The format is shared state, and as-you-type correction returns at once for any format but
  // Unicode. The `finally` block restores it even when the expectation fails, or later tests would
  // build nothing.
  mathInput.format = 'latex'
  try {
    expect(openEquation().type('a/b \\alpha ').text).toBe('a/b \\alpha ')
  } finally {
    mathInput.format = 'unicode'
  }
})

test.each([
  ['x=(-b±√(b^2-4ac))/2a ', 'x=Fraction[-b±Radical[; Script{Super}[b; 2]-4ac]; 2a]'],
  ['a/b+\\alpha ^2 ', 'Fraction[a; b]+Script{Super}[α; 2]'],
  ['1/2.b+3.5/2 ', 'Fraction[1; 2].b+Fraction[3.5; 2]'],
])('converts "%s" after a keyboard has composed it', (composed, expected) => {
  expect(openEquation().compose(composed).text).toBe(expected)
  // Checks composed text between typed text: "1+" must stay outside the new objects, and the later
  // "+1" must follow them.
  expect(openEquation().type('1+').compose(composed).type('+1').text).toBe(`1+${expected}+1`)
})

test('keeps every typed letter, and undoes and redoes everything', () => {
  // Includes brackets and operators that random order often leaves unmatched or without operands.
  // The backslash is listed twice.
  const signs = Array.from('abx12+-=/^_()[]|√∑■█ \\\\&@▒.,\u2061┬⏞〖〗├┤"')
  for (let seed = 0; seed < 100; seed++) {
    resetEngine()
    // A new history per round keeps the undo loop below from reaching into the previous round.
    history = useHistory(new History())
    const random = new Random(seed)
    const typed = Array.from({ length: 30 }, () => random.pick(...signs)).join('')
    const equation = openEquation().type(typed)
    // Drops object names first, because "Matrix" itself contains "a" and "x". "Fraction[a; b]" and
    // "a/b" both give "ab". Sorting is needed because conversion can reorder text: "(_a^b)x " puts
    // the base "x" first.
    const letters = (text: string): string =>
      Array.from(text.replace(/[A-Z]\w+/g, ''))
        .filter(sign => /[abx12]/.test(sign))
        .sort()
        .join('')
    // The typed text is the failure message, so a failing sequence can be repeated by hand.
    expect(letters(equation.text), typed).toBe(letters(typed))
    const built = equation.text
    // Undoing every step must leave the equation empty, and redoing every step must give exactly
    // the description saved before.
    while (history.canUndo()) history.undo()
    expect(equation.text, typed).toBe('')
    while (history.canRedo()) history.redo()
    expect(equation.text, typed).toBe(built)
  }
})
