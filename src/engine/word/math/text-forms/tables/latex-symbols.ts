/*
 * Parses compact lists of "name:code" entries into one map from typed names to characters, and
 * reverses that map to find a name for writing a character. Order matters in both directions: if a
 * name is set twice, the later character wins, while a character with several names is written
 * with the earliest one. Names that begin with "/" take part only in the first map. The sample
 * formulas have a map of their own, so the symbol table doesn't contain them.
 */
import { lazy } from '../../../../common/base/lazy'
import { getStyledLetter, LetterStyle } from '../../text/styled-letters'

// Names of characters with their hexadecimal code points. They are typed after a backslash.

/** Characters with a meaning in the linear format. */
const markNames =
  'above:2534 below:252C atop:A6 ndiv:2298 sdiv:2044 sdivide:2044 ldiv:2215 ldivide:2215 matrix:25A0 array:25A0 ' +
  'eqarray:2588 pmatrix:24A8 Vmatrix:24A9 cases:24B8 root:24AD begin:3016 end:3017 left:251C open:251C right:2524 ' +
  'close:2524 middle:24DC of:2592 naryand:2592 sqrt:221A cbrt:221B qdrt:221C funcapply:2061 itimes:2062 break:2936 ' +
  'box:25A1 rect:25AD phantom:27E1 hphantom:2B04 vphantom:21F3 smash:2B0D asmash:2B06 dsmash:2B07 hsmash:2B0C ' +
  'vbar:2502 overbar:AF overline:AF underbar:2581 underline:2581 overbrace:23DE underbrace:23DF overparen:23DC ' +
  'underparen:23DD overshell:23E0 overbracket:23B4 underbracket:23B5'

/** Accents, which follow their letter. */
const accentNames =
  'acute:301 bar:305 Bar:33F breve:306 check:30C ddddot:20DC dddot:20DB ddot:308 dot:307 grave:300 hat:302 ' +
  'hvec:20D1 lhvec:20D0 lvec:20D6 rhvec:20D1 tilde:303 tvec:20E1 ubar:332 Ubar:333 vec:20D7'

/** Large operators, which have limits. */
const operatorNames =
  'sum:2211 prod:220F coprod:2210 amalg:2210 int:222B iint:222C iiint:222D iiiint:2A0C oint:222E oiint:222F ' +
  'oiiint:2230 coint:2232 aoint:2233 bigcap:22C2 bigcup:22C3 bigvee:22C1 bigwedge:22C0 bigodot:2A00 bigoplus:2A01 ' +
  'bigotimes:2A02 biguplus:2A04 bigsqcup:2A06'

/** Brackets, and bars that are used as brackets. */
const bracketNames =
  'lbrace:7B rbrace:7D lbrack:5B rbrack:5D langle:2329 rangle:232A bra:27E8 ket:27E9 Rangle:27EB lbbrack:27E6 ' +
  'Rbrack:27E7 lceil:2308 rceil:2309 lfloor:230A rfloor:230B lmoust:23B0 rmoust:23B1 vert:7C Vert:2016 norm:2016 ' +
  'backslash:5C'

/** Spaces and invisible characters. */
const spaceNames =
  'nbsp:A0 ensp:2002 emsp:2003 quad:2003 vthicksp:2004 thicksp:2005 thinsp:2006 hairsp:200A zwsp:200B zwnj:200C ' +
  'medsp:205F'

/**
 * Case matters in these names. "epsilon" and "phi" are ϵ (3F5) and ϕ (3D5), while "varepsilon" and
 * "varphi" are ε (3B5) and φ (3C6). "G" stands before "Gamma", so latexNames returns "\G" for Γ.
 */
const greekNames =
  'alpha:3B1 Alpha:391 beta:3B2 Beta:392 chi:3C7 Chi:3A7 delta:3B4 Delta:394 epsilon:3F5 Epsilon:395 eta:3B7 ' +
  'Eta:397 G:393 gamma:3B3 Gamma:393 iota:3B9 Iota:399 kappa:3BA Kappa:39A lambda:3BB Lambda:39B mu:3BC Mu:39C ' +
  'nu:3BD Nu:39D o:3BF O:39F omega:3C9 Omega:3A9 phi:3D5 Phi:3A6 pi:3C0 Pi:3A0 psi:3C8 Psi:3A8 rho:3C1 Rho:3A1 ' +
  'sigma:3C3 Sigma:3A3 tau:3C4 Tau:3A4 theta:3B8 Theta:398 upsilon:3C5 Upsilon:3A5 varepsilon:3B5 varphi:3C6 ' +
  'varpi:3D6 varrho:3F1 varsigma:3C2 vartheta:3D1 xi:3BE Xi:39E zeta:3B6 Zeta:396'

/** Characters that belong to no other group, such as arrows and relations. */
const signNames =
  'aleph:2135 angle:2220 approx:2248 ast:2217 asymp:224D backprime:2035 because:2235 bet:2136 beth:2136 bot:22A5 ' +
  'bowtie:22C8 boxdot:22A1 boxminus:229F boxplus:229E bullet:2219 cap:2229 cdot:22C5 cdots:22EF circ:2218 ' +
  'clubsuit:2663 cong:2245 contain:220B cup:222A dalet:2138 daleth:2138 dashv:22A3 dd:2146 Dd:2145 ddots:22F1 ' +
  'defeq:225D degc:2103 degf:2109 degree:B0 Deltaeq:225C diamond:22C4 diamondsuit:2662 div:F7 doteq:2250 dots:2026 ' +
  'downarrow:2193 Downarrow:21D3 ee:2147 ell:2113 emptyset:2205 equiv:2261 exists:2203 forall:2200 frown:2322 ' +
  'ge:2265 geq:2265 gets:2190 gg:226B gimel:2137 hbar:210F heartsuit:2661 hookleftarrow:21A9 hookrightarrow:21AA ' +
  'ii:2148 Im:2111 imath:131 in:2208 inc:2206 infty:221E jj:2149 jmath:237 j:237 ldots:2026 le:2264 leftarrow:2190 ' +
  'Leftarrow:21D0 leftharpoondown:21BD leftharpoonup:21BC leftrightarrow:2194 Leftrightarrow:21D4 leq:2264 ll:226A ' +
  'Longleftarrow:27F8 Longleftrightarrow:27FA Longrightarrow:27F9 lrhar:21CB mapsto:21A6 mid:2223 models:22A8 ' +
  'mp:2213 nabla:2207 napprox:2249 nasymp:226D ncong:2247 ne:2260 nearrow:2197 neg:AC neq:2260 nequiv:2262 ' +
  'neswarrow:2922 ngeq:2271 ngtr:226F ngtrless:2279 ngtrsim:2275 nhpar:2AF2 ni:220B niobar:22FE nis:22FC nisd:22FA ' +
  'nleftarrow:219A nLeftarrow:21CD nleftrightarrow:21AE nLeftrightarrow:21CE nleq:2270 nless:226E nlessgtr:2278 ' +
  'nlesssim:2274 nmid:2224 nni:220C notasymp:226D notcontain:220C notelement:2209 notin:2209 notslash:233F ' +
  'nparallel:2226 nprec:2280 npreccurlyeq:22E0 npreceq:22E0 nrightarrow:219B nRightarrow:21CF nsim:2241 nsime:2244 ' +
  'nsimeq:2244 nsqsubseteq:22E2 nsqsupseteq:22E3 nsubset:2284 nsubseteq:2288 nsucc:2281 nsucccurlyeq:22E1 ' +
  'nsucceq:22E1 nsupset:2285 nsupseteq:2289 ntriangleleft:22EA ntrianglelefteq:22EC ntriangleright:22EB ' +
  'ntrianglerighteq:22ED nvdash:22AC nvDash:22AD nVdash:22AE nVDash:22AF nvleftarrow:21F7 nvLeftarrow:2902 ' +
  'nVleftarrow:21FA nvleftarrowtail:2B39 nVleftarrowtail:2B3A nvleftrightarrow:21F9 nvLeftrightarrow:2904 ' +
  'nVleftrightarrow:21FC nvrightarrow:21F8 nvRightarrow:2903 nVrightarrow:21FB nvrightarrowtail:2914 ' +
  'nVrightarrowtail:2915 nvtwoheadleftarrow:2B34 nVtwoheadleftarrow:2B35 nvtwoheadleftarrowtail:2B3C ' +
  'nVtwoheadleftarrowtail:2B3D nvtwoheadrightarrow:2900 nVtwoheadrightarrow:2901 nvtwoheadrightarrowtail:2917 ' +
  'nVtwoheadrightarrowtail:2918 nwarrow:2196 odot:2299 ominus:2296 oplus:2295 otimes:2297 parallel:2225 ' +
  'partial:2202 perp:22A5 pm:B1 pppprime:2057 ppprime:2034 pprime:2033 prec:227A preceq:227C prime:2032 propto:221D ' +
  'ratio:2236 rddots:22F0 Re:211C rightarrow:2192 Rightarrow:21D2 rightharpoondown:21C1 rightharpoonup:21C0 ' +
  'searrow:2198 setminus:2216 sim:223C simeq:2243 smile:2323 spadesuit:2660 sqcap:2293 sqcup:2294 sqsubseteq:2291 ' +
  'sqsuperseteq:2292 star:22C6 subset:2282 subseteq:2286 succ:227B succeq:227D superset:2283 superseteq:2287 ' +
  'swarrow:2199 therefore:2234 times:D7 to:2192 top:22A4 uparrow:2191 Uparrow:21D1 updownarrow:2195 ' +
  'Updownarrow:21D5 uplus:228E vdots:22EE vee:2228 wedge:2227 wp:2118 wr:2240'

/** Characters that are struck out. Their names are typed after "/\". */
const negated =
  'approx:2249 asymp:226D cong:2247 equiv:2262 exists:2204 ge:2271 gtrless:2279 in:2209 le:2270 lessgtr:2278 ni:220C ' +
  'prec:2280 preceq:22E0 sim:2241 simeq:2244 sqsubseteq:22E2 sqsuperseteq:22E3 sqsupseteq:22E3 subset:2284 ' +
  'subseteq:2288 succ:2281 succeq:22E1 supset:2285 superset:2285 superseteq:2289 supseteq:2289'

/**
 * Three of these characters already have a name in signNames, such as ⊃ with "superset". This
 * group is added after that one, so "\supset" finds the character, but latexNames still returns
 * "\superset".
 */
const relationNames = 'gtrless:2277 lessgtr:2276 over:2F sqsupseteq:2292 supset:2283 supseteq:2287 vdash:22A2'

/** Names of complete formulas, which are written in the linear format. */
export const sampleFormulas: ReadonlyMap<string, string> = new Map([
  ['\\binomial', '(a+b)^n=∑_(k=0)^n ▒(n¦k)a^k b^(n-k)'],
  ['\\identitymatrix', '(■(1&0&0@0&1&0@0&0&1))'],
  ['\\integral', '1/2π ∫_0^2π ▒ⅆθ/(a+b sin θ)=1/√(a^2-b^2)'],
  ['\\limit', 'lim_(n→∞)\u2061〖(1+1/n)^n〗=e'],
  ['\\quadratic', 'x=(-b±√(b^2-4ac))/2a'],
])

const latin = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz'
/**
 * A command is joined directly to its letter, as in "\doubleR" for ℝ, so 3 commands and 52 letters
 * give at most 156 names.
 */
const letterCommands = [
  ['double', LetterStyle.DoubleStruck],
  ['fraktur', LetterStyle.Fraktur],
  ['script', LetterStyle.Script],
] as const

/** Characters by name, such as "α" for "\alpha". Names of struck-out characters begin with "/". */
export const latexSymbolTable = lazy((): ReadonlyMap<string, string> => {
  // These keys have no backslash, so they can't come from the lists below, which add one to each
  // name. latexNames skips them and finds "\ne" for ≠.
  const symbols = new Map([
    ['/<', '≮'],
    ['/=', '≠'],
    ['/>', '≯'],
  ])
  const add = (before: string, names: string): void => {
    // Exactly one blank must part two entries, also where two string literals are joined. Without
    // it, "eta:3B7" and "Eta:397" would become "eta:3B7Eta:397": the code would be read as 3B7E,
    // and "Eta" would be lost without an error.
    for (const row of names.split(' ')) {
      const [name, code = ''] = row.split(':')
      // For "alpha:3B1" and a backslash as prefix, this stores "\alpha" with the character of code
      // 0x3B1, which is α. An entry without a code gives NaN, for which fromCodePoint throws a
      // RangeError, so the table can't be built.
      symbols.set(`${before}${name}`, String.fromCodePoint(parseInt(code, 16)))
    }
  }
  const names = [markNames, accentNames, operatorNames, bracketNames, spaceNames, greekNames, signNames]
  // The order of the groups decides which name latexNames returns, so moving a group can change
  // how a character is written.
  for (const group of [...names, relationNames]) add('\\', group)
  // The other prefix keeps these names apart from the plain ones: "\in" is ∈ and "/\in" is ∉.
  add('/\\', negated)
  for (const letter of latin) {
    for (const [command, style] of letterCommands) {
      const styled = getStyledLetter(letter.charCodeAt(0), style)
      // A letter without a styled form gets no entry. Styled letters can lie beyond U+FFFF, as 𝒿
      // does, so fromCodePoint is needed here instead of fromCharCode.
      if (styled !== undefined) symbols.set(`\\${command}${letter}`, String.fromCodePoint(styled))
    }
  }
  // This comes after the loop so that it replaces any character stored there for the script "l". ℓ
  // is still written as "\ell", which signNames added earlier.
  return symbols.set('\\scriptl', 'ℓ')
})

/** The first name of each character, which is used for writing. */
export const latexNames = lazy((): ReadonlyMap<string, string> => {
  const names = new Map<string, string>()
  for (const [name, symbol] of latexSymbolTable()) {
    // A Map is read in the order in which its keys were first added, so the first name with a
    // backslash stays. For U+25A0 that is "\matrix", and the later "\array" is ignored.
    if (name.startsWith('\\') && !names.has(symbol)) names.set(symbol, name)
  }
  return names
})
