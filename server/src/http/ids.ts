/** Ids travel as one text: "12|7", from some pages "12,7". */
export const idsIn = (joined: string) => joined.split(/[|,]/).filter(Boolean).map(Number);
