/*
 * Builds the layout trees behind the gallery and pairs them with the texts and sample points
 * needed to create a diagram. `createSmartArt` picks an entry of `galleryLayouts` by index, calls
 * its `layoutNode` function and falls back to its sample if it gets no points. It stores that
 * index in the diagram as `artType`, so a new layout inserted before others shifts their ids.
 * Constraints find their nodes through the names passed to `layoutNode`, so a name has to change
 * in both places. The algorithm objects, `gap` and `arrowPads` are created once and shared by
 * several trees, so changing one in place would affect other layouts.
 */
import type { CSmartArtLayoutNode } from '../model/layout-definition'
import {
  algorithm,
  forEach,
  forEachParentLine,
  layoutNode,
  sameLetters,
  share,
  smallerLetters,
  whereChildren,
} from './builders'

/** A point of a layout's sample, with the points below it. */
export interface SamplePoint {
  /**
   * Without it, the point becomes a leaf, because `createData` falls back to an empty list.
   */
  readonly children?: readonly SamplePoint[]
}

/** A layout of the gallery. Its id is its index in `galleryLayouts`. */
interface GalleryLayout {
  /**
   * Becomes the end of the definition's unique id, which is also the seed for the ids of points.
   * Renaming a layout therefore gives new diagrams other ids.
   */
  readonly name: string
  readonly title: string
  /**
   * A function rather than a finished tree, so that each new diagram gets root and list nodes of
   * its own.
   */
  readonly layoutNode: () => CSmartArtLayoutNode
  /**
   * Replaced by the caller's points if there are any. An empty list from the caller counts as
   * points, so the sample isn't used then.
   */
  readonly sample: readonly SamplePoint[]
}

/**
 * Has no text, so `createData` turns it into a placeholder. One object can stand for many points
 * because it is only read.
 */
const leaf: SamplePoint = {}
const leaves = (count: number): readonly SamplePoint[] => Array.from({ length: count }, () => leaf)
const text = algorithm('tx')
const childText = algorithm('tx', { stBulletLvl: '1' })
/**
 * Draws no text. It serves as the gap between nodes and also as the picture place in
 * `pictureList`.
 */
const room = algorithm('sp')

/** Constraints that leave a gap at both ends of an arrow, each 15 % of the distance between the connected shapes. */
const arrowPads = [share('begPad', '', 'connDist', '', 0.15), share('endPad', '', 'connDist', '', 0.15)]

/** Space between neighbouring nodes. There is none after the last node. */
const gap = forEach('followSib sibTrans 1', layoutNode('space', { alg: room }))

/**
 * A node that is 100 wide is 60 high, with gaps of 10 in both directions. Because of `desOrSelf`,
 * a node shows the texts of its descendants together with its own.
 */
const blocks = (): CSmartArtLayoutNode =>
  layoutNode('diagram', {
    alg: algorithm('snake', { grDir: 'tL', flowDir: 'row', contDir: 'sameDir', off: 'ctr' }),
    constraints: [
      share('w', 'ch node', 'w'),
      share('h', 'ch node', 'w', 'ch node', 0.6),
      share('w', 'ch space', 'w', 'ch node', 0.1),
      share('h', 'ch space', 'w', 'ch node', 0.1),
      share('sp', '', 'w', 'ch node', 0.1),
      sameLetters('ch node'),
    ],
    list: [
      forEach(
        'ch node',
        layoutNode('node', { alg: text, label: 'node1', shape: 'rect', presOf: 'desOrSelf node' }),
        gap,
      ),
    ],
  })

/**
 * In a diagram 500 wide, a heading is 50 high, its details 60 and a gap 10. The heading shows only
 * its own point, since the descendants have their text in `childText`; points without children get
 * no such box. A heading of 20 points limits the details to 15.6 points.
 */
const detailedList = (): CSmartArtLayoutNode =>
  layoutNode('linear', {
    alg: algorithm('lin', { linDir: 'fromT' }),
    constraints: [
      share('w', 'ch parentText', 'w'),
      share('h', 'ch parentText', 'w', '', 0.1),
      share('w', 'ch childText', 'w'),
      share('h', 'ch childText', 'w', '', 0.12),
      share('h', 'ch space', 'w', '', 0.02),
      share('w', 'ch space', 'w'),
      sameLetters('ch parentText'),
      sameLetters('ch childText'),
      smallerLetters('ch childText', 'ch parentText', 0.78),
    ],
    list: [
      forEach(
        'ch node',
        layoutNode('parentText', {
          alg: algorithm('tx', { parTxLTRAlign: 'l' }),
          label: 'node1',
          shape: 'roundRect',
          presOf: 'self all',
        }),
        whereChildren(layoutNode('childText', { alg: childText, label: 'revTx', presOf: 'des node' })),
        gap,
      ),
    ],
  })

/**
 * The outer constraints size the rows, and those inside a row place its two parts. A row 400 wide
 * is 100 high: the image is a square of 100, and the text runs from 110 to 400. The font
 * constraint needs `des`, because `rowText` is a child of the row and not of the outermost node.
 */
const pictureList = (): CSmartArtLayoutNode =>
  layoutNode('pictures', {
    alg: algorithm('lin', { linDir: 'fromT' }),
    constraints: [
      share('w', 'ch row', 'w'),
      share('h', 'ch row', 'w', 'ch row', 0.25),
      share('h', 'ch space', 'w', '', 0.025),
      share('w', 'ch space', 'w'),
      sameLetters('des rowText'),
    ],
    list: [
      forEach(
        'ch node',
        layoutNode('row', {
          alg: algorithm('composite'),
          constraints: [
            share('h', 'ch image', 'h'),
            share('w', 'ch image', 'h'),
            share('l', 'ch rowText', 'h', '', 1.1),
            share('r', 'ch rowText', 'w'),
            share('h', 'ch rowText', 'h'),
          ],
          list: [
            layoutNode('image', { alg: room, label: 'fgImgPlace1', shape: 'rect', isPicturePlace: true }),
            layoutNode('rowText', {
              alg: algorithm('tx', { parTxLTRAlign: 'l' }),
              label: 'node1',
              shape: 'rect',
              presOf: 'desOrSelf node',
            }),
          ],
        }),
        gap,
      ),
    ],
  })

/**
 * An arrow takes the place of the gap. For nodes 100 wide and 60 high, it gets a space 40 wide and
 * 25 high. If the connected shapes are 40 apart, `arrowPads` takes 6 at each end, which leaves 28
 * for the arrow.
 */
const arrowProcess = (): CSmartArtLayoutNode =>
  layoutNode('process', {
    alg: algorithm('lin', { linDir: 'fromL' }),
    constraints: [
      share('w', 'ch node', 'w'),
      share('h', 'ch node', 'w', 'ch node', 0.6),
      share('w', 'ch arrow', 'w', 'ch node', 0.4),
      share('h', 'ch arrow', 'w', 'ch node', 0.25),
      sameLetters('ch node'),
    ],
    list: [
      forEach(
        'ch node',
        layoutNode('node', { alg: text, label: 'node1', shape: 'roundRect', presOf: 'desOrSelf node' }),
        forEach(
          'followSib sibTrans 1',
          layoutNode('arrow', {
            alg: algorithm('conn', { begPts: 'auto', endPts: 'auto' }),
            constraints: arrowPads,
            label: 'sibTrans2D1',
            shape: 'conn',
            presOf: 'self all',
          }),
        ),
      ),
    ],
  })

/**
 * The gap is only 2 for a node 100 wide and 40 high, so that the chevrons read as one band.
 */
const chevrons = (): CSmartArtLayoutNode =>
  layoutNode('chevrons', {
    alg: algorithm('lin', { linDir: 'fromL' }),
    constraints: [
      share('w', 'ch node', 'w'),
      share('h', 'ch node', 'w', 'ch node', 0.4),
      share('w', 'ch space', 'w', 'ch node', 0.02),
      share('h', 'ch space', 'w', 'ch node', 0.02),
      sameLetters('ch node'),
    ],
    list: [
      forEach(
        'ch node',
        layoutNode('node', { alg: text, label: 'node1', shape: 'chevron', presOf: 'desOrSelf node' }),
        gap,
      ),
    ],
  })

/**
 * In a diagram 500 wide, nodes are 150 wide and 97.5 high, with 52.5 between neighbours. That
 * space has to hold the arrows.
 */
const cycle = (): CSmartArtLayoutNode =>
  layoutNode('cycle', {
    alg: algorithm('cycle', { stAng: '0', spanAng: '360' }),
    constraints: [
      share('w', 'ch node', 'w', '', 0.3),
      share('h', 'ch node', 'w', 'ch node', 0.65),
      share('sibSp', '', 'w', 'ch node', 0.35),
      sameLetters('ch node'),
    ],
    list: [
      forEach(
        'ch node',
        layoutNode('node', { alg: text, label: 'node1', shape: 'roundRect', presOf: 'desOrSelf node' }),
        cycleArrows(),
      ),
    ],
  })

/** Returns the arrows of a cycle, including the one from the last node back to the first. */
function cycleArrows() {
  const arrows = forEach(
    'followSib sibTrans 1',
    layoutNode('arrow', {
      alg: algorithm('conn', { dim: '1D', connRout: 'curve', begPts: 'auto', endPts: 'auto' }),
      constraints: arrowPads,
      label: 'sibTrans1D1',
      shape: 'conn',
      presOf: 'self all',
    }),
  )
  // Transitions after the last node are hidden by default, which would leave the circle open. The
  // flag is set on a new object, not on the shared `gap`, whose users rely on that default.
  arrows.hideLastTrans = [false]
  return arrows
}

/** Returns a layout with one point in the centre and its children in a circle around it. */
const radialCycle = (): CSmartArtLayoutNode =>
  layoutNode('radial', {
    alg: algorithm('cycle', { stAng: '0', spanAng: '360', ctrShpMap: 'fNode' }),
    constraints: [
      share('w', 'ch centre', 'w', '', 0.3),
      share('h', 'ch centre', 'w', 'ch centre'),
      share('w', 'ch node', 'w', 'ch centre', 0.8),
      share('h', 'ch node', 'w', 'ch node'),
      share('sibSp', '', 'w', 'ch node', 0.15),
      share('sp', '', 'w', 'ch node', 0.3),
      sameLetters('ch node'),
      sameLetters('ch centre'),
    ],
    list: [
      forEach(
        'ch node 1',
        layoutNode('centre', { alg: text, label: 'node0', shape: 'ellipse', presOf: 'self all' }),
        forEach(
          'ch node',
          forEachParentLine(
            layoutNode('line', {
              alg: algorithm('conn', { dim: '1D', begPts: 'auto', endPts: 'auto', endSty: 'noArr' }),
              label: 'parChTrans1D1',
              shape: 'conn',
              presOf: 'self all',
            }),
          ),
          layoutNode('node', { alg: text, label: 'node1', shape: 'ellipse', presOf: 'desOrSelf node' }),
        ),
      ),
    ],
  })

/**
 * Holds what differs between the tree layouts; `tree` derives the rest.
 */
interface TreeForm {
  /**
   * Names the outermost node and, with "Below" added, the loop that the recursion refers to.
   */
  readonly name: string
  readonly rootSide: string
  /**
   * Applies to every level. "fromL" also selects the spacing for siblings side by side; other
   * values get the spacing for a column.
   */
  readonly childDirection: string
  /**
   * Side of the parent at which a connecting line starts. It has to suit `childDirection`, or
   * lines would cross the shapes.
   */
  readonly begin: string
  readonly end: string
}

/** Creates a layout that shows each point next to its children, down to the lowest level. */
function tree({ name, rootSide, childDirection, begin, end }: TreeForm): CSmartArtLayoutNode {
  const isRow = childDirection === 'fromL'
  // The loop is created empty because its content has to refer back to it. Its name must be set
  // before `again.ref` reads it, and the list comes last because it contains `again`.
  const below = forEach('ch node')
  below.name = `${name}Below`
  // Stays at the current point and runs the loop `below` again, which then goes on to that point's
  // children. The reference is by name, so the object tree stays finite. For a root with three
  // leaves, the loop runs for the root, then for each leaf, and ends there because leaves have no
  // children.
  const again = forEach('self all')
  again.ref = below.name
  below.list = [
    forEachParentLine(
      layoutNode('line', {
        alg: algorithm('conn', {
          dim: '1D',
          connRout: 'bend',
          begPts: begin,
          endPts: end,
          endSty: 'noArr',
        }),
        label: 'parChTrans1D2',
        shape: 'conn',
        presOf: 'self all',
      }),
    ),
    layoutNode('root', {
      alg: algorithm('hierRoot', { hierAlign: rootSide }),
      list: [
        layoutNode('node', { alg: text, label: 'node1', shape: 'rect', presOf: 'self all' }),
        layoutNode('children', { alg: algorithm('hierChild', { linDir: childDirection }), list: [again] }),
      ],
    }),
  ]
  // Sibling spacing is set twice: for the top level, and for the `children` nodes of all lower
  // levels. With nodes 100 wide and 50 high, a row has 20 between siblings and 22 between levels.
  // A column has 12 and 40, which leaves the bent lines more room sideways.
  return layoutNode(name, {
    alg: algorithm('hierChild', { linDir: childDirection }),
    constraints: [
      share('w', 'des node', 'w'),
      share('h', 'des node', 'w', 'des node', 0.5),
      share('sibSp', '', 'w', 'des node', isRow ? 0.2 : 0.12),
      share('sibSp', 'des children', 'w', 'des node', isRow ? 0.2 : 0.12),
      share('sp', 'des root', 'w', 'des node', isRow ? 0.22 : 0.4),
      sameLetters('des node'),
    ],
    list: [below],
  })
}

const organisation = (): CSmartArtLayoutNode =>
  tree({ name: 'organisation', rootSide: 'tCtrCh', childDirection: 'fromL', begin: 'bCtr', end: 'tCtr' })

const treeToRight = (): CSmartArtLayoutNode =>
  tree({ name: 'treeToRight', rootSide: 'lCtrCh', childDirection: 'fromT', begin: 'midR', end: 'midL' })

/**
 * Takes the direction first and returns the function that a gallery entry expects. Only the font
 * size is constrained here; the sizes of the levels are left to the algorithm.
 */
const pyramid = (isInverted: boolean) => (): CSmartArtLayoutNode =>
  layoutNode('pyramid', {
    alg: algorithm('pyra', isInverted ? { linDir: 'fromT' } : { linDir: 'fromB' }),
    constraints: [sameLetters('ch level')],
    list: [
      forEach(
        'ch node',
        layoutNode('level', { alg: text, label: 'node1', shape: 'trapezoid', presOf: 'desOrSelf node' }),
      ),
    ],
  })

/**
 * Nodes refer to both the width and the height of the diagram, so they follow its proportions.
 * Gaps depend on the width alone and are equal in both directions: 15 for a diagram 500 wide.
 */
const matrix = (): CSmartArtLayoutNode =>
  layoutNode('matrix', {
    alg: algorithm('snake', { bkpt: 'bal', off: 'off' }),
    constraints: [
      share('w', 'ch node', 'w'),
      share('h', 'ch node', 'h'),
      share('w', 'ch space', 'w', '', 0.03),
      share('h', 'ch space', 'w', '', 0.03),
      share('sp', '', 'w', '', 0.03),
      sameLetters('ch node'),
    ],
    list: [
      forEach(
        'ch node',
        layoutNode('node', { alg: text, label: 'node1', shape: 'roundRect', presOf: 'desOrSelf node' }),
        gap,
      ),
    ],
  })

/** Layouts in the order in which the gallery shows them. */
export const galleryLayouts: readonly GalleryLayout[] = [
  { name: 'blocks', title: 'Blocks', layoutNode: blocks, sample: leaves(5) },
  {
    name: 'detailed-list',
    title: 'List with details',
    layoutNode: detailedList,
    sample: [{ children: [leaf] }, { children: [leaf] }, { children: [leaf] }],
  },
  { name: 'picture-list', title: 'Picture list', layoutNode: pictureList, sample: leaves(3) },
  { name: 'process', title: 'Process', layoutNode: arrowProcess, sample: leaves(3) },
  { name: 'chevrons', title: 'Chevrons', layoutNode: chevrons, sample: leaves(3) },
  { name: 'cycle', title: 'Cycle', layoutNode: cycle, sample: leaves(5) },
  {
    name: 'radial-cycle',
    title: 'Radial cycle',
    layoutNode: radialCycle,
    sample: [{ children: leaves(4) }],
  },
  {
    name: 'organisation',
    title: 'Organisation chart',
    layoutNode: organisation,
    sample: [{ children: leaves(3) }],
  },
  { name: 'tree', title: 'Tree', layoutNode: treeToRight, sample: [{ children: leaves(3) }] },
  { name: 'pyramid', title: 'Pyramid', layoutNode: pyramid(false), sample: leaves(3) },
  { name: 'inverted-pyramid', title: 'Inverted pyramid', layoutNode: pyramid(true), sample: leaves(3) },
  { name: 'matrix', title: 'Matrix', layoutNode: matrix, sample: leaves(4) },
]
