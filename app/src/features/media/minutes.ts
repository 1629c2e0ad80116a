const two = (number: number) => String(Math.floor(number)).padStart(2, "0");

/** 75 seconds are "01:15", an hour and a half "90:00". */
export const minutes = (seconds: number) => `${two(seconds / 60)}:${two(seconds % 60)}`;
