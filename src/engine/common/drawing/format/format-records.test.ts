/*
 * Runs one round-trip check over the record classes of drawing formats. Some classes are listed by
 * hand, and the others are collected from the exports of whole modules, so a new record class
 * exported there is tested without being added here.
 */
import { test } from 'vitest'
import { Random } from '../../../../../test/random'
import { expectStoredForms } from '../../../../../test/random-records'
import { CAttributeGroupRecord } from './attribute-groups'
import * as bullets from './bullets'
import { CColorMapping } from './color-mapping'
import { CDrawingColor } from './colors'
import { CDocAppProps } from './document-properties'
import * as variants from './document-variants'
import { CEffectList } from './effects'
import * as fills from './fills'
import { CThemeFormatScheme } from './format-scheme'
import { CHyperlinkSpec } from './hyperlink'
import { CLineSpec } from './lines'
import * as nonVisual from './non-visual-properties'
import { CShapeProps } from './shape-properties'
import { CShapeStyleRefs } from './shape-styles'
import { CSignatureLine } from './signature-line'
import * as textBody from './text-body-properties'
import { CObjectDefaults, CThemeProps } from './theme'

/**
 * Exports are merged by name: if two modules exported the same name, only the later one would be
 * tested.
 */
const modules = { ...bullets, ...fills, ...nonVisual, ...textBody, ...variants }

/**
 * The filter keeps classes with static `fields` and drops helpers such as `solidFill` and objects
 * such as `effect`.
 */
const classes = [
  CAttributeGroupRecord,
  CColorMapping,
  CDocAppProps,
  CDrawingColor,
  CEffectList,
  CHyperlinkSpec,
  CLineSpec,
  CObjectDefaults,
  CShapeProps,
  CShapeStyleRefs,
  CSignatureLine,
  CThemeFormatScheme,
  CThemeProps,
  ...Object.values(modules).filter(value => typeof value === 'function' && 'fields' in value),
]

/** These classes contain paragraph properties if the classes for text are loaded. */
const withText: readonly unknown[] = [CObjectDefaults, CThemeProps]

test.each(classes.map(type => [type.name, type] as const))(
  '%s can be read back from every stored form',
  (_name, type) => {
    // Each class gets its own generator with a fixed seed, so its data is repeatable and doesn't
    // depend on the order of the list.
    expectStoredForms(type, new Random(6), 500, { isCorrected: withText.includes(type) })
  },
)
