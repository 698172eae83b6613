import './rules.ts'
import './balances.ts'
