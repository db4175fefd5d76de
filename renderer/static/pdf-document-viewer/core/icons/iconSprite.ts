const GREY = '#6B6C6F'
const DARK = '#3E3F4A'
const LIGHT = '#9EA0A5'
const CURRENT = 'currentColor'

const stroke = (color: string, d: string, width = 1.4) =>
  `<path d="${d}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`
const fill = (color: string, d: string) => `<path d="${d}" fill="${color}" fill-rule="evenodd"/>`
/** A path without a colour of its own: it takes the fill of the element that shows the icon. */
const inherited = (d: string) => `<path d="${d}" fill-rule="evenodd"/>`
const note = (d: string, width = 1.5, color = '#ff0') =>
  `<path d="${d}" fill="${color}" fill-rule="evenodd" stroke="#000" stroke-width="${width}" stroke-linejoin="round"/>`

const circle = (x: number, y: number, r: number) =>
  `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0z`
const box = (x: number, y: number, width: number, height = width) => `M${x} ${y}h${width}v${height}h${-width}z`
const handles = (size: number, ...centres: [number, number][]) =>
  centres.map(([x, y]) => box(x - size / 2, y - size / 2, size)).join('')

const TABLE_FRAME = stroke(GREY, 'M11 3.5H2.5v14h14V9')
const TABLE_PLUS = stroke(GREY, 'M13.5 4h5M16 1.5v5')
const OPEN_FRAME = stroke(GREY, 'M8.5 16.5h-6v-14h14v6')
const FOUR_CELLS = fill(LIGHT, box(2, 2, 6.5) + box(11.5, 2, 6.5) + box(2, 11.5, 6.5) + box(11.5, 11.5, 6.5))
const LETTER_U = 'M7.5 4v7a4.5 4.5 0 0 0 9 0V4'
const NOTE_SQUARE = note(box(3, 3, 34))
const SMALL_BUBBLE = stroke(GREY, 'M3 2h14v8H9l-3 2.5V10H3zM6.5 6h7')

/** Name, view box and drawing, in the order of the sprite. */
const SYMBOLS: [name: string, viewBox: string, drawing: string][] = [
  [
    'Ink',
    '0 0 24 24',
    stroke(GREY, 'M7 15l1-4.5L16.5 2 20 5.5 11.5 14zM14.5 4L18 7.5M3 20.5q2.25-3 4.5 0t4.5 0 4.5 0 4.5 0', 1.6),
  ],
  ['addHLine', '0 0 20 20', TABLE_FRAME + TABLE_PLUS + stroke(CURRENT, 'M2.5 10.5h14')],
  ['addLabel', '0 0 20 20', OPEN_FRAME + fill(GREY, 'M9.5 9.5L19 13l-4.2 1.8L13 19z')],
  ['addVLine', '0 0 20 20', TABLE_FRAME + TABLE_PLUS + stroke(CURRENT, 'M9.5 3.5v14')],
  ['annotation-check', '0 0 40 40', note('M3 22l6-6 7 7L31 6l6 6-21 23z')],
  [
    'annotation-comment',
    '2 3 20 18',
    note('M3 4h18v12H11l-5 4v-4H3z', 0.8, '#FCF6AD') +
      fill('#000', circle(8, 10, 1) + circle(12, 10, 1) + circle(16, 10, 1)),
  ],
  [
    'annotation-help',
    '0 0 40 40',
    NOTE_SQUARE +
      note(circle(20, 20, 12) + circle(20, 20, 6), 1.5, '#fff') +
      stroke('#000', 'M12 12l3.5 3.5M28 12l-3.5 3.5M12 28l3.5-3.5M28 28l-3.5-3.5', 2.5),
  ],
  ['annotation-insert', '0 0 64 64', note('M32 4l22 56H10z', 2)],
  ['annotation-key', '0 0 64 64', note(`M28 27A16 16 0 1 1 37 36l-5 5h-6v7h-7v7l-4 4H5v-9z${circle(47, 17, 4)}`, 2)],
  ['annotation-newparagraph', '0 0 64 64', note('M32 16l16 30H16z', 2)],
  ['annotation-noicon', '0 0 40 40', ''],
  ['annotation-note', '0 0 40 40', NOTE_SQUARE + stroke('#000', 'M10 11h20M10 17h20M10 23h20M10 29h13')],
  [
    'annotation-paragraph',
    '0 0 40 40',
    NOTE_SQUARE + fill('#000', 'M20 9v12h-2a6 6 0 0 1 0-12z') + stroke('#000', 'M20 31V10h9M26 10v21', 2),
  ],
  [
    'avatar',
    '0 0 24 24',
    `<mask id="icon-avatar_a">${fill('#fff', circle(12, 12, 12))}</mask><g mask="url(#icon-avatar_a)">${fill('#EBECEF', box(0, 0, 24))}${fill(LIGHT, circle(12, 9, 4) + circle(12, 23, 8.5))}</g>`,
  ],
  ['check', '0 0 22 22', stroke(CURRENT, `${circle(11, 11, 10)}M6.5 11.3l3.2 3.2 6-6.5`)],
  [
    'close-dark',
    '0 0 20 20',
    fill(LIGHT, `${circle(10, 10, 9)}M7 5.8l3 3 3-3L14.2 7l-3 3 3 3-1.2 1.2-3-3-3 3L5.8 13l3-3-3-3z`),
  ],
  ['close', '0 0 22 22', stroke(CURRENT, circle(11, 11, 10)) + stroke(GREY, 'M7.5 7.5l7 7M14.5 7.5l-7 7', 1)],
  [
    'comments',
    '160 180 700 700',
    inherited(
      `M200 250h620v460H520L370 840V710H200zM255 305v350h170v65l75-65h265V305z${box(340, 395, 340, 55)}${box(340, 510, 240, 55)}`,
    ),
  ],
  [
    'copy',
    '102 90 840 840',
    inherited(
      `M340 130h520v600h-60V190H340z${box(190, 270, 530, 620)}${box(250, 330, 410, 500)}${box(320, 440, 270, 55)}${box(320, 555, 270, 55)}${box(320, 670, 180, 55)}`,
    ),
  ],
  ['daewImage', '0 0 20 20', stroke(GREY, `M3 10V5h3.5L8 3h5l1.5 2H18v11H9${circle(10.5, 10, 2.8)}M1.5 15.5h5M4 13v5`)],
  ['delLabel', '0 0 20 20', OPEN_FRAME + stroke(GREY, 'M12 12l6 6M18 12l-6 6')],
  ['delLine', '0 0 20 20', TABLE_FRAME + stroke(GREY, 'M13.5 4h5') + stroke(CURRENT, 'M2.5 10.5h14M9.5 3.5v14')],
  [
    'delete',
    '0 0 1020 1020',
    inherited(
      `M380 80h260v100h250v80H130v-80h250zM210 320h600l-40 620H250z${box(380, 440, 75, 380)}${box(565, 440, 75, 380)}`,
    ),
  ],
  [
    'edit',
    '0 0 1024 1024',
    inherited(`M170 770l45-225L660 100l180 180-445 445zM275 665l80-16 372-369-67-67-369 372z${box(130, 850, 764, 75)}`),
  ],
  ['highlight', '0 0 24 24', fill('#D3D4D8', 'M5 11h18l-4 10H1z') + stroke(DARK, LETTER_U, 1.8)],
  ['line', '0 0 24 24', stroke(GREY, 'M5 19L19 5', 1.6) + fill(GREY, circle(5, 19, 2.3) + circle(19, 5, 2.3))],
  [
    'marker-solid',
    '0 0 1020 1020',
    inherited('M290 520L730 90l200 200-430 440zM245 575l200 200-130 45-50 50-115-115 50-50zM115 800l105 105-45 45H20z'),
  ],
  [
    'move',
    '0 0 1020 1020',
    inherited(
      'M510 40l160 180H550v250h250V350l180 160-180 160V550H550v250h120L510 980 350 800h120V550H220v120L40 510l180-160v120h250V220H350z',
    ),
  ],
  ['next-comment', '0 0 20 20', SMALL_BUBBLE + stroke(GREY, 'M5 16h11M13.5 13.5L16 16l-2.5 2.5')],
  [
    'polygon',
    '62 62 900 900',
    inherited('M512 150l370 270-140 430H282L142 420zM512 220L208 441l115 353h378l115-353z') +
      inherited(handles(130, [512, 180], [850, 430], [720, 820], [304, 820], [174, 430])),
  ],
  [
    'polyline',
    '0 0 1024 1024',
    inherited('M110 760l250-560 290 450 220-430 55 28-270 527-287-446-203 456z') +
      inherited(handles(150, [138, 772], [364, 264], [652, 712], [896, 234])),
  ],
  ['pre-comment', '0 0 20 20', SMALL_BUBBLE + stroke(GREY, 'M15 16H4M6.5 13.5L4 16l2.5 2.5')],
  [
    'rect-highlight',
    '0 0 24 24',
    stroke(GREY, box(3, 3, 18)) +
      fill(GREY, handles(4, [3, 3], [21, 3], [3, 21], [21, 21])) +
      stroke(CURRENT, 'M8.5 7.5v5.5a3.5 3.5 0 0 0 7 0V7.5', 1.6),
  ],
  ['select', '150 150 700 700', inherited('M300 180l430 380-190 20 100 210-85 40-100-215-155 125z')],
  ['send', '0 0 21 16', stroke(CURRENT, 'M1.5 1.5l18 6.5-18 6.5L5 8zM5 8h6')],
  ['show-list', '0 0 20 20', stroke(GREY, 'M2.5 3h15v11.5H10L6 18v-3.5H2.5zM6 7h8M6 10.5h5.5')],
  ['spanCell', '0 0 20 20', FOUR_CELLS + stroke(DARK, box(5.5, 5.5, 9), 1.6)],
  ['splitCell', '0 0 20 20', FOUR_CELLS + stroke(CURRENT, 'M10 2v16M2 10h16')],
  ['strike', '0 0 24 24', stroke(CURRENT, 'M7.5 5v9a4.5 4.5 0 0 0 9 0V5', 1.8) + stroke(GREY, 'M3.5 11.5h17', 1.6)],
  [
    'table-solid',
    '0 0 1020 1020',
    inherited(
      box(70, 130, 880, 760) +
        box(160, 330, 305, 190) +
        box(555, 330, 305, 190) +
        box(160, 610, 305, 190) +
        box(555, 610, 305, 190),
    ),
  ],
  [
    'text-box',
    '0 0 1024 1024',
    inherited(
      handles(150, [140, 140], [884, 140], [140, 884], [884, 884]) +
        [290, 550]
          .map((at) => box(at, 110, 184, 60) + box(at, 854, 184, 60) + box(110, at, 60, 184) + box(854, at, 60, 184))
          .join(''),
    ) + inherited('M320 310h384v80H552v340h-80V390H320z'),
  ],
  [
    'text-diff',
    '0 0 1024 1024',
    stroke(GREY, 'M470 900H160V120h620v290M300 310h340M300 480h260M300 650h130', 64) +
      fill(DARK, 'M560 920l30-150 250-250 120 120-250 250z'),
  ],
  ['underline', '0 0 24 24', stroke(CURRENT, LETTER_U, 1.8) + stroke(GREY, 'M5 20h14', 1.6)],
  [
    'vector-square-solid',
    '0 0 1020 1020',
    inherited(box(140, 140, 740) + box(220, 220, 580)) +
      inherited(handles(220, [180, 180], [840, 180], [180, 840], [840, 840])),
  ],
]

const WITH_ICON_CLASS = ['comments', 'copy', 'edit', 'polyline', 'select', 'text-box', 'text-diff']

/** The names of the icons that show something. */
export const drawnIcons: ReadonlySet<string> = new Set(SYMBOLS.flatMap(([name, , drawing]) => (drawing ? name : [])))

/** The markup of the viewer's icons: one symbol "icon-NAME" for each. */
export const iconSprite = SYMBOLS.map(([name, viewBox, drawing]) => {
  const iconClass = WITH_ICON_CLASS.includes(name) ? ' class="icon"' : ''
  return `<symbol id="icon-${name}" viewBox="${viewBox}"${iconClass}>${drawing}</symbol>`
}).join('')
