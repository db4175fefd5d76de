import { expect, test } from 'vitest'
import { chooseInitialView } from './chooseInitialView'

const NO_CHOICE = { viewOnLoad: 0, zoom: '', sidebarView: -1, scrollMode: -1, spreadMode: -1 }
const LEFT_AT = { page: 5, zoom: 150, scrollLeft: 10, scrollTop: 700, rotation: 90, sidebarView: 0, spreadMode: 2 }

test.each([
  { name: 'nothing known', view: { hash: null, sidebarView: -1, scrollMode: -1, spreadMode: -1 } },
  {
    name: 'the remembered view goes before the document’s wishes',
    remembered: LEFT_AT,
    pageMode: 'UseOutlines',
    pageLayout: 'TwoPageLeft',
    view: { hash: 'page=5&zoom=150,10,700', rotation: 90, sidebarView: 0, spreadMode: 2 },
  },
  {
    name: 'options go before the remembered view',
    options: { zoom: 'page-fit', spreadMode: 0 },
    remembered: LEFT_AT,
    view: { hash: 'page=5&zoom=page-fit,10,700', spreadMode: 0 },
  },
  {
    name: 'viewOnLoad 1 ignores the remembered view',
    options: { viewOnLoad: 1, zoom: '75' },
    remembered: LEFT_AT,
    pageMode: 'UseOutlines',
    pageLayout: 'TwoColumnLeft',
    view: { hash: 'zoom=75', rotation: undefined, sidebarView: 2, scrollMode: -1, spreadMode: 1 },
  },
  {
    name: 'a chosen scroll mode overrules the layout',
    options: { scrollMode: 1 },
    pageLayout: 'TwoPageRight',
    view: { spreadMode: -1 },
  },
])('$name', ({ options, remembered = {}, pageMode = null, pageLayout = null, view }) => {
  expect(chooseInitialView({ options: { ...NO_CHOICE, ...options }, remembered, pageMode, pageLayout })).toMatchObject(
    view,
  )
})
