/*
 * Checks how contact details follow the card that is read, and where an appointment is looked up.
 */
import { expect, test } from 'vitest'
import type { MemberCard } from '#store/memberList.ts'
import { useTransport } from '#store/operation.ts'
import { readAppointment, useContact } from './salon.ts'

const card = (mem_memberName: string, mem_memberMobile: string) => ({ mem_memberName, mem_memberMobile }) as MemberCard
const [first, second] = [card('沈清禾', '19900000001'), card('周敏', '19900000002')]

test('nobody is called by the name or phone of a wrong card, and what was typed stays', () => {
  // One function serves all three calls, because it remembers what the last card filled in.
  const contact = useContact()
  const record = contact({ prd_people_name: '', prd_people_mobile: '' }, first)
  expect(record).toEqual({ prd_people_name: '沈清禾', prd_people_mobile: '19900000001' })
  expect(contact(record, second)).toEqual({ prd_people_name: '周敏', prd_people_mobile: '19900000002' })
  // The last card filled in 周敏, so the typed name differs and stays, while the phone equals what
  // was filled and is replaced.
  expect(contact({ prd_people_name: '周敏的女儿', prd_people_mobile: '19900000002' }, first)).toEqual({ prd_people_name: '周敏的女儿', prd_people_mobile: '19900000001' })
})

test('an appointment comes with what was booked, which only its day has for certain', async () => {
  const booked = { id: 7, detailItem: [{ rdi_goods_id: 3, rdi_goo_name: '茶艺体验课' }] }
  useTransport(async ({ path }) => ({ code: 200, message: '', data: path.endsWith('curren-detail') ? [booked] : { id: 8 } }))
  // The text '7' finds the number 7, since ids are compared as text.
  expect((await readAppointment('7', '2026-05-01')).data).toBe(booked)
  // The day has no 8, so the single record is asked for.
  expect((await readAppointment(8, '2026-05-01')).data).toEqual({ id: 8 })
})
