/*
 * Edits the paper size, orientation, margins and columns of a section. The page holds a snapshot
 * of the section's settings; each control sends a command to the engine and then reads the
 * settings back, so that the page shows what the engine made of the request. The limits for
 * lengths and margins are computed from that snapshot, in mm, so that some room for text remains.
 * The paper sizes have a page of their own, which reports the choice by name.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { SectionFormat } from '../../../../../../engine/word/editor/section-commands'
import { PageOrientation } from '../../../../../../engine/word/sections/section-settings'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { OptionList, Row, Rows } from '../../../../common/mobile/ui/rows'
import { wordEditorOf } from '../../controller/word-document'
import { CountRow, LengthRow } from '../../../../common/mobile/view/text/number-rows'

/** Offered paper sizes in portrait orientation, in mm. */
const pageSizes = [
  { name: 'A3', width: 297, height: 420 },
  { name: 'A4', width: 210, height: 297 },
  { name: 'A5', width: 148, height: 210 },
  { name: 'A6', width: 105, height: 148 },
  { name: 'B5', width: 176, height: 250 },
  { name: 'Letter', width: 215.9, height: 279.4 },
  { name: 'Legal', width: 215.9, height: 355.6 },
] as const

/** Page margins, each with the opposite margin, and with the dimension of the page that both margins reduce. */
const margins = [
  { side: 'top', across: 'bottom', along: 'height', title: 'textTop' },
  { side: 'bottom', across: 'top', along: 'height', title: 'textBottom' },
  { side: 'left', across: 'right', along: 'width', title: 'textLeft' },
  { side: 'right', across: 'left', along: 'width', title: 'textRight' },
] as const

/** Offered margins in mm: `ends` at the top and bottom, `sides` at the left and right. */
const marginPresets = [
  { title: 'textNormal', ends: 25.4, sides: 25.4 },
  { title: 'textNarrow', ends: 12.7, sides: 12.7 },
  { title: 'textModerate', ends: 25.4, sides: 19.05 },
  { title: 'textWide', ends: 25.4, sides: 50.8 },
] as const

const mostColumns = 6
/** Smallest width and height, in mm, that the margins leave for the text. */
const leastText = 12.7
/** Largest difference between lengths that count as equal, in mm. Files round lengths by less. */
const tolerance = 0.1

/** Returns the offered paper size that matches a page in either orientation, or undefined if none does. */
export function sizeOf({ width, height }: Pick<SectionFormat, 'width' | 'height'>) {
  // The list is in portrait, so the shorter side is compared with the listed width. A landscape
  // page of 297 × 210 gives short = 210 and long = 297, and is found as A4.
  const [short, long] = width < height ? [width, height] : [height, width]
  // Both sides have to match, as Letter and Legal share the width 215.9 and differ only in height.
  // A width of 209.95 still counts as 210, being off by 0.05.
  return pageSizes.find(size => Math.abs(size.width - short) < tolerance && Math.abs(size.height - long) < tolerance)
}

/** Page for the paper size, margins and columns of the section at the cursor. */
export const PageSetupPage = observer(function PageSetupPage() {
  const services = useServices()
  const pages = usePages()
  const editor = wordEditorOf(services)
  // Read from the engine on the first render only. Later renders reuse this snapshot until
  // `change` replaces it.
  const [section, setSection] = useState(() => editor?.zyl_getSectionSettings())
  const text = (name: string) => services.translation.t(`Settings.${name}`)
  // Stands after the hooks, because React needs the same hooks in the same order at each render.
  if (!editor || !section) return null
  // Every edit on this page goes through here. The settings are read after the command has run;
  // read earlier, they would still be the old ones, and the limits below would be computed from
  // them.
  const change = (step: () => void) => {
    step()
    setSection(editor.zyl_getSectionSettings())
  }
  const { width, height } = section
  // A negative margin is exact, even if a header or footer needs more space.
  const marginOf = (side: (typeof margins)[number]['side']) => Math.abs(section.margins[side] ?? 0)
  // Smallest page length that holds both margins along it and the least text. With top and bottom
  // margins of 25.4 each, the height needs 12.7 + 25.4 + 25.4 = 63.5, while the left and right
  // margins add 0. The length rows take the current length as the limit if that is smaller, so an
  // already tiny page isn't out of range. The margin rows work the other way round: on a height of
  // 297 with a bottom margin of 25.4, the top margin may reach 297 - 25.4 - 12.7 = 258.9.
  const leastLength = (along: 'width' | 'height') =>
    margins.reduce((sum, margin) => sum + (margin.along === along ? marginOf(margin.side) : 0), leastText)
  // Derived from the lengths, not stored; a square page counts as portrait.
  const isLandscape = width > height
  const chooseSize = (name: string) => {
    const size = pageSizes.find(known => known.name === name)
    if (!size) return
    // Keeps the current orientation: A5 on a landscape page is set as 210 wide and 148 high.
    const sides = isLandscape ? { width: size.height, height: size.width } : { width: size.width, height: size.height }
    change(() => editor.zyl_setPageSetup(sides))
  }
  // A section that names no number of columns has one.
  const { num: columns = 1 } = section.columns
  return (
    <Page title={text('textPageSetup')}>
      <OptionList<PageOrientation>
        title={text('textOrientation')}
        options={[
          { value: PageOrientation.Portrait, displayValue: text('textPortrait') },
          { value: PageOrientation.Landscape, displayValue: text('textLandscape') },
        ]}
        value={isLandscape ? PageOrientation.Landscape : PageOrientation.Portrait}
        onChange={orientation => change(() => editor.zyl_setPageSetup({ orientation }))}
      />
      <Rows>
        <Row
          title={text('textSize')}
          value={sizeOf(section)?.name}
          opensPage
          onClick={() => pages.open(<PageSizePage value={sizeOf(section)?.name ?? ''} onChange={chooseSize} />)}
        />
      </Rows>
      <Rows>
        {(['width', 'height'] as const).map(side => (
          <LengthRow
            key={side}
            title={text(side === 'width' ? 'textWidth' : 'textHeight')}
            length={section[side]}
            least={Math.min(leastLength(side), section[side])}
            onChange={next => change(() => editor.zyl_setPageSetup({ width, height, [side]: next }))}
          />
        ))}
      </Rows>
      <OptionList
        title={text('textMargins')}
        options={marginPresets.map((preset, index) => ({ value: index, displayValue: text(preset.title) }))}
        value={marginPresets.findIndex(({ ends, sides }) =>
          margins.every(({ side, along }) => {
            // Top and bottom are compared with `ends`, left and right with `sides`. Margins of
            // 25.4 at the ends and 19.05 at the sides fail the first two presets and match the
            // third, index 2. If no preset matches, the index is -1, which is no option's value,
            // so none is shown as chosen.
            const presetMargin = along === 'height' ? ends : sides
            return Math.abs(marginOf(side) - presetMargin) < tolerance
          }),
        )}
        onChange={index => {
          // The options use their index in `marginPresets` as value, so a chosen index has a
          // preset.
          const { ends, sides } = marginPresets[index]!
          // All four margins go into one command, so the engine isn't given a mixture of old and
          // new ones in between.
          change(() => editor.zyl_setPageSetup({ top: ends, bottom: ends, left: sides, right: sides }))
        }}
      />
      <Rows>
        {margins.map(({ side, across, along, title }) => (
          <LengthRow
            key={side}
            title={text(title)}
            length={marginOf(side)}
            most={Math.max(0, section[along] - marginOf(across) - leastText)}
            onChange={next => change(() => editor.zyl_setPageSetup({ [side]: next }))}
          />
        ))}
      </Rows>
      <Rows>
        <CountRow
          title={text('textColumns')}
          count={columns}
          most={mostColumns}
          onChange={num => change(() => editor.zyl_setColumns({ equalWidth: true, num, space: section.columns.space }))}
        />
      </Rows>
    </Page>
  )
})

/**
 * Keeps the choice in its own state: the element is created when the row is tapped, so its `value`
 * stays the one from that moment, and without the state a new choice wouldn't show here.
 */
function PageSizePage({ value, onChange }: { readonly value: string; readonly onChange: (name: string) => void }) {
  const services = useServices()
  const [chosen, setChosen] = useState(value)
  const choose = (name: string) => {
    setChosen(name)
    onChange(name)
  }
  return (
    <Page title={services.translation.t('Settings.textSize')}>
      <OptionList
        options={pageSizes.map(({ name }) => ({ value: name as string, displayValue: name }))}
        value={chosen}
        onChange={choose}
      />
    </Page>
  )
}
