import './rules.ts'
import './uses.ts'
