import './rules.ts'
import './statementRules.ts'
