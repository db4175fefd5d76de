import { recordOf } from '@tests/fixtures/annotationRecords'
import { mouse } from '@tests/fixtures/mouse'
import { addViewer, clientPoint, openViewer, showDocument } from '@tests/fixtures/openViewer'
import { AnnotationType } from '@viewer/core/viewerUtils'
import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => vi.restoreAllMocks())

const PAGE = { pages: [{ size: [450, 540] as const }] }

function recorder(name: string, log: string[]) {
  const note = (hook: string) => () => void log.push(`${name} ${hook}`)
  return {
    name,
    install: note('install'),
    onAppCreated: note('app'),
    onDocCreated: note('doc'),
    onDocClosed: note('closed'),
    onAppDestroyed: note('destroyed'),
  }
}

test('extensions hear of the viewer’s life and its documents’ in order, each once', async () => {
  const log: string[] = []
  const take = () => log.splice(0)
  const app = addViewer({ extensions: [recorder('a', log), recorder('selectText', log), recorder('b', log)] })
  app.installExtension(recorder('early', log))
  expect(take()).toEqual(['a app', 'selectText app', 'b app', 'early install'])
  expect([...app.extensionsMap.keys()]).toEqual(['a', 'selectText', 'b', 'FocusAnnotationExtension', 'early'])

  void app.readyPromise.then(() => log.push('ready'))
  await showDocument(app, PAGE)
  expect(take()).toEqual(['a doc', 'b doc', 'early doc', 'ready'])

  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  app.installExtension(recorder('a', log))
  expect(error).toHaveBeenCalledExactlyOnceWith('this extension is installed')
  app.installExtension(recorder('late', log))
  expect(take()).toEqual(['late install'])
  await expect.poll(take).toEqual(['late doc'])

  const all = (hook: string) => ['a', 'b', 'early', 'late'].map((name) => `${name} ${hook}`)
  await showDocument(app, PAGE)
  expect(take()).toEqual([...all('closed'), ...all('doc')])

  const ending = Promise.all([app.destroy(), app.destroy()])
  expect(take()).toEqual(all('closed'))
  await ending
  expect([take(), app.extensionsMap.size]).toEqual([all('destroyed'), 0])
})

test('an extension that throws keeps neither the next one nor the engine from ending', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const log: string[] = []
  const faulty = { name: 'faulty', onDocClosed: () => JSON.parse('{') }
  const app = await openViewer(PAGE, { extensions: [faulty, recorder('next', log)] })
  await app.destroy()
  expect([log.slice(-2), app.tormelTransport?.closed]).toEqual([['next closed', 'next destroyed'], true])
})

test('meta-clicks on one spot go round the annotations that lie there', async () => {
  const app = await openViewer()
  app.changeAnnotationType('Null')
  app.registerAnnotation(AnnotationType.Square, { customType: 'mark', autoFocusOnEnter: true })
  app.insertAnnotation(['a', 'b', 'c'].map((id) => recordOf('Square', [50, 50, 200, 200], { id, customType: 'mark' })))
  const [x, y] = clientPoint(app, 1, [100, 100])
  const click = (dx: number, metaKey = true) => {
    mouse('click', [x + dx, y], { metaKey })
    return app.getFocusAnnotation().map(({ id }) => id)
  }
  const ids = [click(0), click(0, false), click(10), click(250), click(20), click(20), click(20), click(31), click(31)]
  expect(ids.join(' ')).toBe('a a b b c a b b a')
})
