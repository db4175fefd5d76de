import { expect, test, vi } from 'vitest'
import { defineComponent, h, onUnmounted, ref } from 'vue'
import { mountComponent } from './mountComponent'

const unmounted = vi.fn()

const Counter = defineComponent({
  props: { label: { type: String, default: 'n' }, asLink: Boolean },
  emits: ['change'],
  expose: ['increase'],
  setup(_, { emit }) {
    const count = ref(0)
    onUnmounted(unmounted)
    return { count, increase: () => emit('change', ++count.value) }
  },
  render() {
    return h(this.asLink ? 'a' : 'b', this.label)
  },
})

function createTarget() {
  return Object.assign(document.createElement('div'), { innerHTML: '<i>kept</i>' })
}

test('components join what the target holds, change at once and leave alone', () => {
  const target = createTarget()
  const first = mountComponent(Counter, { target })
  const second = mountComponent(Counter, { target, props: { label: 'two' } })
  expect([first.label, second.label]).toEqual(['n', 'two'])

  first.label = 'one'
  first.asLink = true
  expect(target.innerHTML).toBe('<i>kept</i><a>one</a><b>two</b>')

  first.destroy()
  first.label = 'too late'
  expect(target.innerHTML).toBe('<i>kept</i><b>two</b>')
  return vi.waitFor(() => expect(unmounted).toHaveBeenCalledOnce())
})

test('exposed functions are members, and events reach each subscriber until it leaves', () => {
  const heard: string[] = []
  const props = { onChange: (count: number) => heard.push(`props${count}`) }
  const counter = mountComponent(Counter, { target: createTarget(), props })
  const leave = counter.on('change', ({ detail }) => heard.push(`a${detail}`))
  counter.on('change', ({ detail }) => heard.push(`b${detail}`))
  counter.increase()
  leave()
  counter.increase()
  expect(heard).toEqual(['props1', 'a1', 'b1', 'props2', 'b2'])
})
