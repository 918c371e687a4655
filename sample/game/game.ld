/* Far above the code of the game that the console's program is made for. */
OUTPUT_ARCH(mips)
ENTRY(start)
SECTIONS {
    . = 0x80180000;
    .text : {
        KEEP(*(.status))
        . = 0x100;
        KEEP(*(.start))
        *(.text .text.*)
    }
    .data : {
        *(.rodata .rodata.* .data .data.*)
        . = ALIGN(4);
    }
    .bss (NOLOAD) : {
        zeroed = .;
        *(.bss .bss.* COMMON)
        . = ALIGN(4);
        zeroed_end = .;
    }
    ASSERT(zeroed_end < 0x801F8000, "no room for the stack")
    /DISCARD/ : { *(*) }
}
