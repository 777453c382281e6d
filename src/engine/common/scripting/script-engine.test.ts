/*
 * Runs small scripts in the interpreter and compares what comes back with plain values, covering
 * conversion, access to members, errors, kept functions, and limits on time and memory. Many tests
 * share one context and one counter, so script variables and the count carry over from test to
 * test. The tests therefore depend on their order: one multiplies by the `total` that an earlier
 * one left at 7. Tests that release a context or exhaust the interpreter create contexts of their
 * own.
 */
import { beforeAll, expect, test } from 'vitest'
import { ScriptObject } from './script-object'
import { ScriptFunction, type ScriptContext } from './script-context'
import { realScriptEngine } from './scripting.test-model'

/** Time limit in milliseconds that isn't reached even on slow machines. */
const longEnough = 60_000
let context: ScriptContext

/**
 * Scripts can use `isEven` because it is listed, and the capitalized members because of their
 * names. `hidden` is a field of the instance, while members are collected from the prototypes, so
 * it isn't found at all.
 */
class Counter extends ScriptObject {
  static override readonly scriptMembers = ['isEven']
  hidden = 5
  #count = 0

  get Count(): number {
    return this.#count
  }

  set Count(value: number) {
    this.#count = value
  }

  get isEven(): boolean {
    return this.#count % 2 === 0
  }

  Add(value: unknown): this {
    this.#count += Number(value)
    return this
  }

  Same(value: unknown): unknown {
    return value
  }

  /**
   * Calls back into the script while the script is still waiting for `Each`, so the context is
   * entered a second time. A failed call has no `value`, so its error shows up here only as
   * undefined in the list.
   */
  Each(step: unknown): unknown {
    return step instanceof ScriptFunction ? [1, 2, 3].map(value => step.call([value], longEnough).value) : null
  }

  /**
   * A plain Error, not a ScriptError, so the context records it as a fault that ends the script
   * instead of an error that the script can handle.
   */
  Break(): never {
    throw new Error('broken')
  }
}

/**
 * Creates only 61 lists, but the innermost is reached on 2^60 paths, so code that visits shared
 * items again on each path can't finish.
 */
const sharedLists = 'let all = []; for (let i = 0; i < 60; i++) all = [all, all]'
/**
 * The interpreter has at most 64 MiB, so fewer than 68 of these texts of a million characters fit.
 */
const fillsMemory = 'const all = []; for (;;) all.push("x".repeat(1e6) + all.length)'
const counter = new Counter()
let stored = 'before'
const globals = {
  counter,
  // `context` is read only when a script calls this, because it is assigned after this record has
  // been created. The call then runs inside the outer one, in the same context.
  slow: () => context.run('for (;;);', 20).error?.message,
  double: (value: unknown) => Number(value) * 2,
  event: {
    fixed: 1,
    // Collecting the members of a record reads only its property descriptors, so this getter runs
    // when a script reads the value, not when the context is created.
    get value() {
      return stored
    },
    set value(value: string) {
      stored = value
    },
  },
}

beforeAll(async () => {
  context = (await realScriptEngine()).createContext(globals)
})

function run(code: string, milliseconds = longEnough): unknown {
  const { value, error } = context.run(code, milliseconds)
  // The mark "! " lets one comparison cover both values and failures.
  return error ? `! ${error.message}` : value
}

test('values can be passed to scripts and returned by them', () => {
  const cases = [
    ['a text', '"ä\\u0000\\ud800"', 'ä\0\ud800'],
    ['numbers', '[1.5, -1 / 0]', [1.5, -Infinity]],
    ['a date', 'new Date(86400000)', new Date(86_400_000)],
    ['records', '({ a: [null, true, { __proto__x: 1 }] })', { a: [null, true, { __proto__x: 1 }] }],
    ['any other value', '[undefined, Symbol(), 1n]', [undefined, undefined, undefined]],
    ['an object', 'counter', counter],
  ] as const
  for (const [what, code, value] of cases) {
    expect(run(code), what).toEqual(value)
    // Here the value makes the round trip: out of the script as an argument, and back into it as
    // the result.
    expect(run(`counter.Same(${code})`), what).toEqual(value)
  }
  expect(run('const list = []; list.push(list); counter.Same(list)')).toBeUndefined()
  // `list` is still defined from the previous run and contains itself. `run` can be passed before
  // its declaration because function declarations are hoisted, and it has to come back as the
  // identical function.
  expect(run('counter.Same(list) === undefined && counter.Same(run) === run; function run() {}')).toBe(true)
})

test('scripts can access only the members that a class exposes', () => {
  expect(run('counter.Add(3).Add(1).Count')).toBe(4)
  expect(run('counter.Count = 7; [counter.Count, counter.isEven]')).toEqual([7, false])
  expect(run('[counter.hidden, typeof counter.constructor.constructor("return this")().document]')).toEqual([
    undefined,
    'undefined',
  ])
  expect(run('event.value += "!"; [event.value, event.fixed, double(4)]')).toEqual(['before!', 1, 8])
  expect(
    run('Object.getOwnPropertyNames(globalThis).filter(name => /fetch|process|require|window/.test(name))'),
  ).toEqual([])
})

test('a script can use what earlier ones have defined, and errors contain their line', () => {
  run('let total = 5; function add(value) { return (total += value) }')
  expect(run('add(2)')).toBe(7)
  expect(context.run('\n\nthrow new TypeError("no")', longEnough).error).toEqual({ message: 'no', line: 3 })
  expect(context.run('let a = ;', longEnough).error).toMatchObject({ line: 1, isUnreadable: true })
  // `JSON.parse` also throws a SyntaxError, but the script itself compiles when it is tried again,
  // so it doesn't count as unreadable.
  expect(context.run('JSON.parse("{")', longEnough).error?.isUnreadable).toBeUndefined()
  expect(run('(async () => (await 4) + 1)()')).toBe(5)
  expect(run('(async () => { throw new Error("late") })()')).toBe('! late')
})

test.each([
  ['["abcab".indexOf("b", 2), "abcab".lastIndexOf("b"), "abcab".includes("ca")]', [4, 4, true]],
  ['["a-b".split("-"), "a-b".split(), "a1b2".split(/\\d/, 2)]', [['a', 'b'], ['a-b'], ['a', 'b']]],
  [
    '["aXa".replace("a", "b"), "aXa".replaceAll("a", x => x + 1), "aXa".replace(/a/g, "$&$&")]',
    ['bXa', 'a1Xa1', 'aaXaa'],
  ],
  [
    '[[10, 9, undefined, 1].sort(), [3, 1, 2].sort((a, b) => b - a)]',
    [
      [1, 10, 9, undefined],
      [3, 2, 1],
    ],
  ],
  [
    '[[1, [2, [3]]].flat(), [1, [2, [3]]].flat(Infinity)]',
    [
      [1, 2, [3]],
      [1, 2, 3],
    ],
  ],
  [
    '[JSON.stringify({ b: [{ a: 1, c: 2 }], a: 0 }, ["a", "b"]), JSON.stringify([() => 1, , 2])]',
    ['{"a":0,"b":[{"a":1}]}', '[null,null,2]'],
  ],
  ['["e\u0301".normalize().length, "aß".toUpperCase()]', [1, 'ASS']],
  ['"a".replaceAll(/a/, "b")', expect.stringContaining('!')],
  ['"a".includes(/a/)', expect.stringContaining('!')],
])('texts, lists and JSON work as usual: %s', (code, expected) => {
  expect(run(code)).toEqual(expected)
})

test('functions of scripts can be called during the script and afterwards', async () => {
  expect(run('counter.Each(value => value * total)')).toEqual([7, 14, 21])
  const other = (await realScriptEngine()).createContext({})
  const { value } = other.run('let calls = 0; (text, { by }) => text.repeat(by) + ++calls', longEnough)
  const repeat = value instanceof ScriptFunction ? value : undefined
  // This has to come before `release`, which would otherwise find no kept function and dispose the
  // context.
  repeat?.keep()
  other.release()
  // A later script that fills the memory doesn't affect kept functions.
  const greedy = (await realScriptEngine()).createContext({})
  expect(greedy.run(fillsMemory, longEnough).error).toBeDefined()
  expect(greedy.isLost).toBe(true)
  // "ab" repeated twice is "abab", and `calls` goes from 0 to 1, which shows that the variables of
  // the script are kept too.
  expect(repeat?.call(['ab', { by: 2 }], longEnough)).toEqual({ value: 'abab1' })
  expect(repeat?.call(['ab'], longEnough).error?.message).toBeTypeOf('string')
  repeat?.release()
  // The id is no longer known, so the call fails before it enters the interpreter.
  expect(repeat?.call(['ab', { by: 2 }], longEnough).error).toBeDefined()
})

test('after an error in the engine, all further calls of the script fail', () => {
  // After `Break`, the context answers `Add` without calling it, even though the script catches
  // the error. The count therefore stays 0, which the next run can read because an outermost call
  // clears the fault.
  expect(run('counter.Count = 0; try { counter.Break() } catch {} counter.Add(1); 1')).toBe('! broken')
  expect(run('counter.Count')).toBe(0)
})

test('the time limit of an inner call ends only that call', () => {
  expect(run('[slow(), 1 + 1]')).toEqual(['interrupted', 2])
})

// `test.for` passes each row as one array, unlike `test.each`, so the callback has to destructure
// it.
test.for([
  ['an endless loop', 'for (;;);'],
  ['errors that are caught in a loop', 'for (;;) try { counter.Each(() => { for (;;); }) } catch {}'],
  ['promises without end', 'const go = () => Promise.resolve().then(go); go()'],
  ['a list without end', 'new Set(Array(4e9))'],
  ['a list length that changes', 'let n = 0; [].indexOf.call({ get length() { return n++ ? 1e15 : 1 } }, 1)'],
  ['a long list', 'Array(1e9).indexOf(1)'],
  ['a slow pattern', '/^(a+)+$/.test("a".repeat(40) + "b")'],
  ['a loop over long texts', 'const [s, t] = [0, 1].map(end => "a".repeat(8e6) + end); for (;;) s === t'],
  ['a search for a long text', '"a".repeat(1 << 24).indexOf("a".repeat(1 << 23) + "b")'],
  ['a search for a hidden text', '"a".repeat(1 << 23).split({ toString: () => "a".repeat(1 << 22) + "b" })'],
  ['a search in a list of long texts', 'const s = "a".repeat(8e6); Array(1e5).fill(s + 1).indexOf(s + 2)'],
  ['flattening lists that share their items', `${sharedLists}; all.flat(Infinity)`],
  ['lists that share their items as JSON', `${sharedLists}; JSON.stringify(all)`],
  ['joining long lists', '[].concat(...Array(1000).fill(Array(15e6)))'],
  ['moving a long list again and again', 'const all = Array(15e6); for (;;) all.shift()'],
  ['a letter with endless marks', '"\u0316\u0301".repeat(2e6).normalize()'],
  ['sorting long texts', 'Array.from({ length: 1e5 }, (_, i) => "a".repeat(1e6)).sort()'],
  ['recursion', 'const f = () => f() + 1; f()'],
  ['a list that fills the memory', fillsMemory],
  ['a deep source', '['.repeat(2e5)],
] as const)(
  'a script that takes too much time or memory is stopped, and the next one works: %s',
  { timeout: 10_000 },
  async ([, code]) => {
    const limitedContext = (await realScriptEngine()).createContext(globals)
    // Depending on the case, the message can report the time limit, the memory or the stack, so
    // only its presence is checked.
    expect(limitedContext.run(code, 200).error?.message).toBeTypeOf('string')
    limitedContext.release()
    // The engine is requested again because the script may have cost the previous instance, in
    // which nothing can run any more.
    const next = (await realScriptEngine()).createContext(globals)
    expect(next.run('double(2)', longEnough)).toEqual({ value: 4 })
    next.release()
  },
)
