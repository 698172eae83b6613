/*
 * Checks that the function begin returns, when called after a second begin, leaves the second code
 * in place, so find can tie it to row b.
 */
import { expect, test } from 'vitest'
import { ref } from 'vue'
import { useRaised } from './raised.ts'

test('a refusal that comes late says nothing of what was put in after it', () => {
  const rows = ref([{ id: 'a', number: 1 }, { id: 'b', number: 1 }])
  const raised = useRaised({ rows, quantity: 'number' })
  const refused = raised.begin('code of a')
  raised.begin('code of b')
  refused()
  rows.value = [{ id: 'a', number: 1 }, { id: 'b', number: 2 }]
  raised.find()
  expect(raised.rowOf('code of b')?.id).toBe('b')
})
